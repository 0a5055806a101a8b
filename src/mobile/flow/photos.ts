// Pictures from the phone's library that go with a workflow item.
import { isUploadLost } from '../../data/answers';
import { phone, type TransferError } from '../../platform/phone';
import { handlerAddress } from '../../platform/settings';

/** The server answers the stored name, or in its place a sentence that says why not. */
const NAME = /^[^<>:\r\n]+\.\w+$/;

/** Some browsers open their file chooser within the press alone. */
export const prepare = (): void => phone().camera.prepare();

export const choose = (): Promise<Blob & { name?: string }> =>
  phone()
    .camera.take({ quality: 50, fromLibrary: true })
    .then(({ content, address }) => Object.assign(content, { name: address }));

/** Answers the stored name; nothing when there is none, and then the user has been told why. `refused` gets no words where no answer came. */
export async function store(picture: Blob & { name?: string }, refused: (words: string) => void): Promise<string | undefined> {
  try {
    const file = new Blob([picture], { type: 'image/jpeg' });
    const address = handlerAddress('file_upload.ashx');
    const answer = await phone().transfer.upload(file, address, { fileName: picture.name, fields: { type: 'flow' } });
    if (NAME.test(answer)) return answer;
    refused(answer);
  } catch (error) {
    const failed = error as TransferError;
    if (isUploadLost(failed)) refused('');
    else if (failed.body) refused(failed.body);
    else window.alert(`An error has occurred: Code = ${failed.code}`);
  }
  return undefined;
}
