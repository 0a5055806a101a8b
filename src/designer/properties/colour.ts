// A colour, picked by sight or typed.
import { colourPicker } from './colourPicker';
import { acceptByEnter, propertyWindow } from './window';

export const color = propertyWindow({
  title: 'Color Editor',
  width: 575,
  height: 420,
  build(window) {
    const picker = colourPicker(window.element);
    acceptByEnter(window);
    // A missing value shows as an empty text. When check() is false, `then` isn't called and the
    // window stays open.
    return { write: (value) => picker.show(`${value ?? ''}`), read: picker.value, check: (then) => void (picker.check() && then()) };
  },
});
