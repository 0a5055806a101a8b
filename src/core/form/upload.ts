// Sends the file of an upload field. It needs no form state: upload fields call it on a form element made for the upload.
import { isUploadLost, unanswered } from '../../data/answers';
import type { UploadOptions } from '../../data/records';
import { isEmulator, phone, type TransferError } from '../../platform/phone';
import { getErrorMessage } from '../errors';

type FieldsOf = (options: UploadOptions['fileOpts'], fileName: string) => Record<string, unknown>;

const formFields: FieldsOf = ({ fileSizeLimited, isAutoNum }) => ({ type: 'pvqFile', limited: fileSizeLimited, isAutoNum });

function fail(error: TransferError | Error): void {
  const reasonFor = (failed: TransferError): string =>
    isUploadLost(failed) ? unanswered() : getErrorMessage(failed.body) || `code ${failed.code}`;
  const reason = 'body' in error ? reasonFor(error) : error.message;
  const message = `File upload error exception: ${reason}`;
  console.error(message);
  window.alert(message);
}

async function transfer({ url, uploadFile, localFilePath, fileOpts = {}, success }: UploadOptions, fieldsOf: FieldsOf): Promise<void> {
  const fileName = localFilePath.slice(localFilePath.lastIndexOf('\\') + 1);
  const content = uploadFile.slice(0, uploadFile.size, 'application/octet-stream');
  const { folder, filter } = fileOpts;
  // A folder and a filter go along only where the field has them.
  const fields = { ...fieldsOf(fileOpts, fileName), ...(folder ? { folder } : {}), ...(filter ? { filter } : {}) };
  let answer: string;
  try {
    answer = await phone().transfer.upload(content, encodeURI(url), { field: 'file', fileName, fields });
  } catch (error) {
    fail(error as TransferError | Error);
    return;
  }
  console.info(`File upload success: ${answer}`);
  success?.(answer);
}

/** `fieldsOf` makes the parameters that go with the file. */
export function upload(options: UploadOptions, fieldsOf = formFields): void {
  const { onSubmit, completion } = options;
  if (isEmulator()) window.alert("File upload can't test on Chrome/Ripple emulator!");
  else if (onSubmit?.({}) !== false) {
    void transfer(options, fieldsOf)
      .catch(console.error)
      .finally(() => completion?.());
    return;
  }
  completion?.();
}
