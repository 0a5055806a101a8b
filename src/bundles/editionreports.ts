// The report view of the handler edition.
import '../variants/edition/reports';
