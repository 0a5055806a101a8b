// Signatures and QR codes of the handler edition.
import '../variants/edition/signature';
import '../variants/edition/tarnqrcode';
