// Pictures and codes. A browser chooses a picture file or takes one, and reads codes through its own camera.
import type { CapacitorBarcodeScannerPlugin } from '@capacitor/barcode-scanner';
import type { CameraDirection, CameraPlugin, CameraResultType, CameraSource } from '@capacitor/camera';
import { type Bridge, pluginOf, reasonOf } from './bridge';
import type { Camera, CodeFormat, Picture, PictureSettings, Scanner } from './contract';

/**
 * Gets pictures and scanned codes from the phone's plug-ins, or from lazily loaded browser code
 * where the bridge has no such plug-in. Each factory looks its plug-in up once, and every later
 * call takes the branch that this decides. `prepare` matters to the browser branch alone: it loads
 * the code ahead of the press that needs it.
 */
async function takeOnPhone(plugin: CameraPlugin, settings: PictureSettings): Promise<Picture> {
  const { quality, width, height, allowEdit, saveToAlbum, fromLibrary } = settings;
  const { path, webPath, format } = await plugin.getPhoto({
    quality,
    width,
    height,
    allowEditing: allowEdit,
    saveToGallery: saveToAlbum,
    correctOrientation: true,
    resultType: 'uri' as CameraResultType,
    source: (fromLibrary ? 'PHOTOS' : 'CAMERA') as CameraSource,
    direction: 'REAR' as CameraDirection,
  });
  // The phone's own path is preferred as the address, but the content is fetched through
  // `webPath`, the form that a page can read.
  const address = path ?? webPath ?? '';
  const content = await (await fetch(webPath ?? '')).blob();
  // An address ending in "/a/b.jpg" gives "b.jpg"; an empty last piece falls back to "picture."
  // and the format.
  return { address, name: address.split(/[/?]/).pop() || `picture.${format}`, content };
}

export function createCamera(bridge?: Bridge): Camera {
  const plugin = pluginOf<CameraPlugin>(bridge, 'Camera');
  // Kept outside the promise so that `take` can call `takePicture` without awaiting anything once
  // it is loaded. A browser may refuse to open a file chooser when the press that asked for it is
  // too long past.
  let chooser: typeof import('../../lazy/picture') | undefined;
  const load = async (): Promise<NonNullable<typeof chooser>> => {
    chooser = await import('../../lazy/picture');
    return chooser;
  };
  return {
    prepare() {
      if (!plugin) load().catch(() => undefined); // the press tries again
    },
    async take(settings = {}, taken = () => undefined) {
      if (!plugin) return (chooser ?? (await load())).takePicture(settings, taken);
      taken(); // the camera covers the page, and tells when the user gives up
      return takeOnPhone(plugin, settings);
    },
  };
}

const ALL_CODES = 17;
const BACK_CAMERA = 1;
const PORTRAIT = 1;
const CANCELLED = '0006';

/** The scanners' own numbers. */
const FORMATS: Record<CodeFormat, number> = { QR_CODE: 0, CODABAR: 2, CODE_39: 3, CODE_128: 5, EAN_13: 9, PDF_417: 11 };

export function createScanner(bridge?: Bridge): Scanner {
  const plugin = pluginOf<CapacitorBarcodeScannerPlugin>(bridge, 'CapacitorBarcodeScanner');
  const load = (): Promise<typeof import('../../lazy/scanner')> => import('../../lazy/scanner');
  return {
    async prepare() {
      if (!plugin) await load().catch(() => undefined);
    },
    async scan(prompt = ' ', formats) {
      // Stays undefined when no formats are given, which means any kind. QR_CODE and EAN_13 become
      // [0, 9].
      const wanted = formats?.map((format) => FORMATS[format]);
      if (!plugin) return (await load()).scanCode(prompt, wanted);
      try {
        // A code of an unwanted kind starts another scan, until one fits, the user cancels or the
        // scanner fails. A result without a format is accepted. The repeat goes through `this`, so
        // `scan` has to be called on the scanner object.
        const { ScanResult, format } = await plugin.scanBarcode({
          hint: ALL_CODES,
          scanInstructions: prompt,
          cameraDirection: BACK_CAMERA,
          scanOrientation: PORTRAIT,
          scanButton: false,
          scanText: ' ',
        });
        // the phone's scanner looks for one kind of code, or for all
        if (wanted && format !== undefined && !wanted.includes(format)) return await this.scan(prompt, formats);
        return { text: ScanResult, cancelled: false };
      } catch (error) {
        // Only the end of the code is compared, so a prefix doesn't matter. Cancelling is a normal
        // result; anything else is refused as an `Error` with the plug-in's reason.
        if (`${(error as { code?: unknown }).code}`.endsWith(CANCELLED)) return { text: '', cancelled: true };
        throw new Error(reasonOf(error));
      }
    },
  };
}
