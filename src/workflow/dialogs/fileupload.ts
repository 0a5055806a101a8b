// `flowfileupload`: the name of a file that goes with a workflow item, with a button that uploads one.
import $ from 'jquery';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import { createSubmitFile, type UploadFieldOptions, uploadTo } from '../../core/upload';
import { handlerDialect } from '../../data/wire/handler';
import { begin, type Control, optionsOf } from '../../kit/control/registry';
import { caption } from '../captions';
import { flow } from '../flow';

/**
 * Turns a text input into a field with an upload button, registered as the jQuery control
 * `flowfileupload`. `init` sets up the options of each element, adds the button and then binds it;
 * a click hands the element to `submitFile`, which sends the file through `flow.upload`.
 */
const submitFile = createSubmitFile({
  wire: { ...handlerDialect.upload, handlers: [] },
  address: () => $.url_file_upload_Flow(),
  type: 'flowfileupload',
  // `flow.upload` is looked up at each call, so a member replaced later takes effect; it gets an
  // empty set in the place of a field.
  send: (options) => flow.upload($(), options),
});

const methods = {
  options: (set: JQuery): UploadFieldOptions => optionsOf<UploadFieldOptions>(set, 'flowfileupload'),
  init(set: JQuery, given?: UploadFieldOptions): void {
    for (const element of set.get()) {
      begin<UploadFieldOptions>(element, 'flowfileupload', given);
      addButton(element, { icon: 'folder-open', title: caption('upload') });
      // Has to follow `addButton`, because `bindEvent` looks up the button to set its loading text
      // and its click.
      $(element).flowfileupload('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const element of set.get()) {
      const button = buttonOf(element).attr('data-loading-text', caption('saving'));
      button.on('click', () => submitFile($(element)));
    }
  },
  getValue: (set: JQuery): unknown => set.val(),
  // Null and undefined empty the field instead of being written as words.
  setValue: (set: JQuery, value?: unknown): void => void set.val(`${value ?? ''}`),
  readonly: (set: JQuery, locked = false): void => lockInput(set, locked),
  pending: uploadTo,
};

$.fn.flowfileupload = $.createFlowObj('flowfileupload', { methods });
type FlowUploadMethods = typeof methods;

declare global {
  interface FlowUploadOps extends FlowUploadMethods {}
  interface JQuery {
    flowfileupload: Control<FlowUploadOps, UploadFieldOptions>;
  }
}
