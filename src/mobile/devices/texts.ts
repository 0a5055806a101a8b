// What the buttons of these fields are called, and what they say.
import $ from 'jquery';
import { createTable } from '../control/registry';
import { fillControls } from '../texts';

const defaults = {
  placeText: 'Choose a place',
  photoText: 'Take a picture',
  scanText: 'Scan a code',
  callText: 'Call',
  messageText: 'Send a message',
  sendText: 'send',
  contactText: 'Choose from the phone book',
  storedText: 'The picture is stored.',
};
Object.assign($.fn, { devices: Object.assign(createTable({}), { marker: 'tarn-devices', defaults }) });
fillControls(); // the language may have been there before

export const words = defaults;
