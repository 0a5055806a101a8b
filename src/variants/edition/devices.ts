// Where the edition's device fields differ from those of the app's own pages.
import $ from 'jquery';
import '../../controls/capture';
import '../../controls/scan';

/** The page's function hears of the code, and the field takes it as it is. */
$.fn.scan.defaults.keepsCode = true;

/** Attributes of the field itself say where its photo goes. */
$.fn.capture.defaults.optionsOf = (field) => ({
  uploadFolder: field.attr('uploadFolder'),
  fileSizeLimited: Number(field.attr('fileSizeLimited')) || undefined,
});
