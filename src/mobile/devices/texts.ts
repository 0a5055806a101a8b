// What the buttons of these fields are called, and what they say.
import $ from 'jquery';
import { createTable } from '../control/registry';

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

export const words = defaults;
