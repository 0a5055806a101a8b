// A long text.
import { propertyWindow } from '../properties/window';
import { longText } from './longText';

export const textarea = propertyWindow<unknown>({
  title: 'Text Editor',
  width: 550,
  height: 350,
  build({ element }) {
    const { area, write, read } = longText('Text');
    element.addClass('property-whole').append(area);
    // The window fills and reads the area through this pair from longText, so nothing is converted
    // here.
    return { write, read };
  },
});
