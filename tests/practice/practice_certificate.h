#pragma once

#include <QByteArray>

#include <memory>

struct evp_pkey_st;
struct x509_st;

/// A key and a certificate for "localhost", made anew for every site: nothing secret lies in the repository.
class PracticeCertificate {
public:
    PracticeCertificate();  ///< throws std::runtime_error

    evp_pkey_st* key() const { return key_.get(); }
    x509_st* certificate() const { return certificate_.get(); }
    QByteArray spki_hash() const;  ///< as Chrome's --ignore-certificate-errors-spki-list takes it

private:
    std::shared_ptr<evp_pkey_st> key_;
    std::shared_ptr<x509_st> certificate_;
};
