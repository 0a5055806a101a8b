// Signatures and QR codes.
import '../controls/signature';
import '../controls/QRcode';
