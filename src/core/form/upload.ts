// Sends the file of an upload field. It needs no form state: upload fields call it on a form element made for the upload.
import type { UploadOptions } from '../../data/records';
import { isEmulator, phone, type TransferError } from '../../platform/phone';
import { getErrorMessage } from '../errors';

/** The parameters that go with the file; a folder and a filter only where the field has them. */
function fieldsOf({ fileSizeLimited, isAutoNum, folder, filter }: UploadOptions['fileOpts']): Record<string, unknown> {
  return { type: 'pvqFile', limited: fileSizeLimited, isAutoNum, ...(folder ? { folder } : {}), ...(filter ? { filter } : {}) };
}

function fail(error: TransferError | Error): void {
  const reason = 'body' in error ? getErrorMessage(error.body) || `code ${error.code}` : error.message;
  const message = `File upload error exception: ${reason}`;
  console.error(message);
  window.alert(message);
}

async function transfer({ url, uploadFile, localFilePath, fileOpts, success }: UploadOptions): Promise<void> {
  const fileName = localFilePath.slice(localFilePath.lastIndexOf('\\') + 1);
  const content = uploadFile.slice(0, uploadFile.size, 'application/octet-stream');
  let answer: string;
  try {
    answer = await phone().transfer.upload(content, encodeURI(url), { field: 'file', fileName, fields: fieldsOf(fileOpts ?? {}) });
  } catch (error) {
    fail(error as TransferError | Error);
    return;
  }
  console.info(`File upload success: ${answer}`);
  success?.(answer);
}

export function upload(options: UploadOptions): void {
  const { onSubmit, completion } = options;
  if (isEmulator()) window.alert("File upload can't test on Chrome/Ripple emulator!");
  else if (onSubmit?.({}) !== false) {
    void transfer(options)
      .catch(console.error)
      .finally(() => completion?.());
    return;
  }
  completion?.();
}
