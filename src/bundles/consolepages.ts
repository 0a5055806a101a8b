// The console's tabs with pages.
import '../console/pages';
