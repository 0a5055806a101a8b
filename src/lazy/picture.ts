// The browser's stand-in for the phone's camera: a picture file, or on a phone's browser the camera app, brought to the asked size.
import type { Picture, PictureSettings } from '../platform/phone/contract';

function choose(fromLibrary = false): Promise<File> {
  return new Promise((done, fail) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' });
    // Asks a phone's browser for the rear camera instead of its stored pictures.
    if (!fromLibrary) input.capture = 'environment';
    input.addEventListener('change', () => (input.files?.[0] ? done(input.files[0]) : undefined));
    // Without this the promise would stay open when the user closes the dialog.
    input.addEventListener('cancel', () => fail(new Error('No picture was taken.')));
    input.click();
  });
}

/**
 * Stands for no limit: its ratio to the size of an ordinary picture is above 1.
 */
const MOST = 100_000;

async function resize(file: File, { quality = 90, width = MOST, height = MOST }: PictureSettings): Promise<Blob> {
  const picture = await createImageBitmap(file);
  // Keeps the proportions and never enlarges: 4000 by 3000 with a width of 800 gives 0.2, so 800
  // by 600.
  const scale = Math.min(1, width / picture.width, height / picture.height);
  const canvas = Object.assign(document.createElement('canvas'), {
    width: Math.round(picture.width * scale),
    height: Math.round(picture.height * scale),
  });
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return new Promise((done, fail) =>
    canvas.toBlob((blob) => (blob ? done(blob) : fail(new Error('This picture cannot be read.'))), 'image/jpeg', quality / 100),
  );
}

export async function takePicture(settings: PictureSettings, taken: () => void): Promise<Picture> {
  const file = await choose(settings.fromLibrary);
  // Called once a file is chosen and before the slower resizing; a cancelled choice never gets
  // here.
  taken();
  // The content becomes JPEG whatever was chosen, so `a.b.png` turns into `a.b.jpg`.
  const name = `${file.name.replace(/\.[^.]*$/, '')}.jpg`;
  return { address: name, name, content: await resize(file, settings) };
}
