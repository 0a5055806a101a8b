// Whether a field takes entries: one way for all kinds of fields.
import $ from 'jquery';
import { kit } from './kit';
import { call, controlNamed } from './registry';

const setEnabled = (operation: 'enable' | 'disable') =>
  function (this: JQuery): void {
    for (const element of this.get()) {
      const file = controlNamed('file');
      if (file?.marker && element.classList.contains(file.marker)) call('file', element, operation);
      else kit()[operation](element);
    }
  };

Object.assign($.fn, { enable: setEnabled('enable'), disable: setEnabled('disable') });
