// Lists and carousels of pages that the application server delivers.
import '../core/datalist';
import '../core/carousels';
