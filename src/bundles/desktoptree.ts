// Trees, for the desktop pages that have any.
import '../kit/desktop/tree';
import '../kit/desktop/tree/combotree';
