// Lists, carousels, reports and trees.
import '../core/datalist';
import '../core/carousels';
import '../core/reportviewer';
import '../core/tree';
