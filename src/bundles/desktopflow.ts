// What desktop pages do with workflow items, for those that show any.
import '../desktop/workflow/flow';
