// Lists and strips of pictures on pages of the alternate style.
import '../variants/alternate/datalist';
import '../variants/alternate/carousel';
