// Takes a picture and has the server keep it. Families differ in their settings, in the name of the file and in what they say.
import { isUploadLost } from '../data/answers';
import { type PictureSettings, phone, type TransferError } from '../platform/phone';

export interface PhotoProfile {
  picture: PictureSettings;
  /** Why no picture can be taken here; the empty text when one can. */
  unsupported(): string;
  /** The name under which the picture is sent, made from the field's text. */
  fileName(text: string): string;
  /** What the user reads when the picture could not be sent, one message after the other. */
  failure(error: TransferError): string | readonly string[];
  /** Shows what the server answered in the place of a name; nothing where no answer came. */
  showAnswer(answer: string): void;
  tellStored(): void;
}

export interface PhotoPlace {
  /** The upload handler. */
  address: string;
  folder?: string;
  /** The largest size, in the server's unit. */
  limited?: number | string;
}

/** The upload handler's answer: the stored name, or the reason of a refusal. */
interface Stored {
  /** 0, as a number or as text, when the picture was stored. */
  ret: number | string;
  message: string;
}

function readAnswer(profile: PhotoProfile, answer: string): Stored | undefined {
  try {
    return JSON.parse(answer) as Stored;
  } catch {
    profile.showAnswer(answer);
    return undefined;
  }
}

async function send(profile: PhotoProfile, content: Blob, { address, folder, limited }: PhotoPlace, text: string): Promise<string> {
  const target = encodeURI(`${address}?folder=${folder ?? ''}&limited=${limited ?? ''}`);
  try {
    return await phone().transfer.upload(content, target, { fileName: profile.fileName(text) });
  } catch (error) {
    const failed = error as TransferError;
    if (isUploadLost(failed)) {
      profile.showAnswer('');
      return '';
    }
    for (const message of [profile.failure(failed)].flat()) window.alert(message);
    if (failed.body) profile.showAnswer(failed.body);
    return '';
  }
}

/** For pages with a button that takes pictures: in some browsers the file chooser opens only in the press itself. */
export const prepareCamera = (): void => phone().camera.prepare();

/**
 * Answers the name of the stored picture, or nothing when there is none; the user has then been told why. `taken` runs when there is one
 * to be stored.
 */
export async function storePhoto(profile: PhotoProfile, place: PhotoPlace, text: string, taken: () => void): Promise<string | undefined> {
  const reason = profile.unsupported();
  if (reason) {
    window.alert(reason);
    return undefined;
  }
  const picture = await phone()
    .camera.take(profile.picture, taken)
    .catch((error) => window.alert(error instanceof Error ? error.message : `${error}`));
  const answer = picture && (await send(profile, picture.content, place, text));
  const stored = answer ? readAnswer(profile, answer) : undefined;
  if (!stored) return undefined;
  const kept = `${stored.ret}` === '0';
  if (kept) profile.tellStored();
  else void phone().dialogs.alert(`${stored.message}`, 'error');
  return kept ? stored.message : undefined;
}
