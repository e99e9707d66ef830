#pragma once

#include <QByteArray>

#include <memory>

struct evp_pkey_st;
struct x509_st;

/// Private key and certificate for "localhost". Each site generates its own, so the repository contains no secrets.
class PracticeCertificate {
public:
    PracticeCertificate();  ///< throws std::runtime_error

    evp_pkey_st* key() const { return key_.get(); }
    x509_st* certificate() const { return certificate_.get(); }
    QByteArray spki_hash() const;  ///< value for Chrome's option --ignore-certificate-errors-spki-list

private:
    std::shared_ptr<evp_pkey_st> key_;
    std::shared_ptr<x509_st> certificate_;
};
