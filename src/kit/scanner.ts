// Reads a barcode or QR code with the phone. Families differ in the codes that they take and in what they say.
import { type CodeFormat, phone } from '../platform/phone';

export const PROMPT = 'Place a barcode inside the scan area';

export interface ScanProfile {
  prompt: string;
  /** The kinds of code that count; without them all do. */
  formats?: readonly CodeFormat[];
  /** Begins the message of a scanner that fails. */
  failure: string;
  /** Tells the reason once more. */
  failed?(reason: string): void;
}

/** For pages on which somebody may scan: a browser fetches its scanner, which is large. */
export const prepareScanner = (): Promise<void> => phone().scanner.prepare();

/** The text of the code, or nothing when the user gave up or the scanner failed; a failure has been told. */
export async function readCode({ prompt, formats, failure, failed }: ScanProfile): Promise<string | undefined> {
  try {
    const { text, cancelled } = await phone().scanner.scan(prompt, formats);
    return cancelled ? undefined : text;
  } catch (error) {
    const reason = error instanceof Error ? error.message : `${error}`;
    window.alert(failure + reason);
    failed?.(reason);
    return undefined;
  }
}
