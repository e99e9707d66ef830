#include "practice_certificate.h"

#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/x509.h>
#include <openssl/x509v3.h>

#include <QCryptographicHash>

#include <stdexcept>

namespace {

constexpr long ONE_YEAR = 365L * 24 * 60 * 60;

void require(bool success) {
    if (!success) throw std::runtime_error("Could not create the certificate of the practice marketplace.");
}

void set_host_name(X509* certificate) {
    X509_NAME* const name = X509_get_subject_name(certificate);
    const auto* const host = reinterpret_cast<const unsigned char*>("localhost");
    require(X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, host, -1, -1, 0) == 1);
    require(X509_set_issuer_name(certificate, name) == 1);

    const std::unique_ptr<X509_EXTENSION, decltype(&X509_EXTENSION_free)> alternative(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost"), &X509_EXTENSION_free);
    require(alternative && X509_add_ext(certificate, alternative.get(), -1) == 1);
}

}  // namespace

PracticeCertificate::PracticeCertificate()
    : key_(EVP_EC_gen("P-256"), &EVP_PKEY_free), certificate_(X509_new(), &X509_free) {
    require(key_ && certificate_);
    X509* const certificate = certificate_.get();
    require(X509_set_version(certificate, X509_VERSION_3) == 1);
    require(ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1) == 1);
    require(X509_gmtime_adj(X509_getm_notBefore(certificate), -60) != nullptr);
    require(X509_gmtime_adj(X509_getm_notAfter(certificate), ONE_YEAR) != nullptr);
    require(X509_set_pubkey(certificate, key()) == 1);
    set_host_name(certificate);
    require(X509_sign(certificate, key(), EVP_sha256()) > 0);
}

QByteArray PracticeCertificate::spki_hash() const {
    unsigned char* encoded = nullptr;
    const int size = i2d_PUBKEY(key(), &encoded);
    require(size > 0);
    const QByteArray public_key(reinterpret_cast<const char*>(encoded), size);
    OPENSSL_free(encoded);
    return QCryptographicHash::hash(public_key, QCryptographicHash::Sha256).toBase64();
}
