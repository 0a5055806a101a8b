// Lists and carousels.
import '../core/datalist';
import '../core/carousels';
