// Properties, dragging and lines to slide on, for the desktop pages that have any.
import '../kit/desktop/drag';
import '../kit/desktop/fields/slider';
import '../kit/desktop/propertygrid';
