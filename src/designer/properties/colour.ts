// A colour, picked by sight or typed.
import { colourPicker } from './colourPicker';
import { propertyWindow } from './window';

export const color = propertyWindow({
  title: 'Color Editor',
  width: 575,
  height: 420,
  build({ element }) {
    const picker = colourPicker(element);
    return { write: (value) => picker.show(`${value ?? ''}`), read: picker.value };
  },
});
