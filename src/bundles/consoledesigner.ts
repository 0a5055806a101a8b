// What the console's designers share: the property grid with its editors.
import '../designer/properties/table';
