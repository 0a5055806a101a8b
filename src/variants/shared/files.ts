import $ from 'jquery';
import type { UploadOptions } from '../../data/records';

/** Sends the file of an upload field in a form of its own. Nothing more is to be said of a file that was not stored. */
export function sendFile({ success, ...options }: UploadOptions): void {
  const stored = (answer: string): void => {
    if (answer) success?.(answer);
  };
  $('<form>').form('ajaxSubmit', { ...options, success: stored });
}
