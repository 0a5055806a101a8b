// Lists, carousels and reports of pages that the application server delivers.
import '../core/datalist';
import '../core/carousels';
import '../core/reportviewer';
