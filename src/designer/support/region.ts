// A part of a layout, which its options place.
import $ from 'jquery';

export const region = (options: string): JQuery => $('<div></div>').attr('data-options', options);
