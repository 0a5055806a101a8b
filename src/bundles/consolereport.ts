// The console's tabs with reports.
import '../designer/report';
