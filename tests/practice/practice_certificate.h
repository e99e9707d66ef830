#pragma once

#include <QByteArray>

#include <memory>

struct evp_pkey_st;
struct x509_st;

/// Private key and certificate for "localhost". The constructor generates them, so that the repository contains no
/// secrets.
class PracticeCertificate {
public:
    PracticeCertificate();  ///< throws std::runtime_error if the certificate can't be created

    evp_pkey_st* key() const { return key_.get(); }
    x509_st* certificate() const { return certificate_.get(); }
    QByteArray spki_hash() const;  ///< value for Chrome's option --ignore-certificate-errors-spki-list

private:
    std::shared_ptr<evp_pkey_st> key_;
    std::shared_ptr<x509_st> certificate_;
};
