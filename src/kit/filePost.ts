// A file goes to the server as an ordinary post of the form element that was made for it.
import $ from 'jquery';
import type { UploadOptions } from '../data/records';
import { send } from '../platform/requests';
import { guard } from './control/registry';

/** Servers wrap an answer that a browser would otherwise take for a page. */
function unwrapped(answer: string): string {
  if (!/^\s*</.test(answer)) return answer;
  const { body } = new DOMParser().parseFromString(answer, 'text/html');
  return body.querySelector(':scope > textarea, :scope > pre')?.textContent ?? answer;
}

export type Post = Pick<UploadOptions, 'url' | 'success' | 'completion'> & {
  /** Fills the record whose members go along with the file; its answer may stop the post. */
  onSubmit?: (this: JQuery, record: Record<string, unknown>) => unknown;
  /** A file that does not stand in the form. */
  uploadFile?: File;
};

/** Makes `ajaxSubmit`; `goes` judges what `onSubmit` has answered. After a failure, which is told here, `success` gets the empty text. */
export const postFile =
  (goes: (answer: unknown) => boolean) =>
  (set: JQuery, { url, uploadFile, onSubmit, success, completion }: Post): void => {
    for (const form of $<HTMLFormElement>(set as JQuery<HTMLFormElement>).get()) {
      const record: Record<string, unknown> = {};
      if (onSubmit && !goes(guard('form onSubmit', form, () => onSubmit.call($(form) as JQuery, record), false))) {
        completion?.();
        continue;
      }
      const fields = new FormData(form);
      if (uploadFile) fields.append('file', uploadFile);
      for (const [name, value] of Object.entries(record)) fields.append(name, `${value ?? ''}`);
      send(url, fields, {
        success: (answer) => success?.(unwrapped(answer)),
        failure(request) {
          $.showError(request);
          success?.('');
        },
        completion,
      });
    }
  };
