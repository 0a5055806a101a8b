// A field for a photo: the camera takes it, the server keeps it, the field holds its name.
import { type PhotoProfile, prepareCamera, storePhoto } from '../../kit/camera';
import { noteWaiting } from '../../kit/waiting';
import { reasonOf } from '../../platform/phone/bridge';
import { handlerAddress } from '../../platform/settings';
import { createControl } from '../control/registry';
import { addButton } from '../fields/button';
import { showFailure, tell } from '../texts/messages';
import { enter, inputs, watchField } from './field';
import { words } from './texts';

/** Attributes of the field itself say how the photo is taken and where it goes. */
const profileOf = (input: HTMLElement): PhotoProfile => ({
  picture: { quality: Number(input.getAttribute('quality')) || undefined },
  unsupported: () => '',
  fileName: () => 'test',
  failure: ({ code, source, target }) => [
    'fail',
    `An error has occurred: Code = ${code}upload error source ${source}upload error target ${target}`,
  ],
  showAnswer: (responseText) => showFailure({ responseText, status: responseText ? 500 : 0 }),
  tellStored: () => void tell(words.storedText),
});

async function capture(input: HTMLInputElement): Promise<void> {
  const isOpen = watchField(input);
  const place = {
    address: handlerAddress('file_upload.ashx'),
    folder: input.getAttribute('uploadFolder') ?? '',
    limited: input.getAttribute('fileSizeLimited') ?? '',
  };
  let answer = (_isStored: boolean): void => undefined;
  let isWanted = isOpen;
  const taken = (): void => {
    const stored = new Promise<boolean>((done) => {
      answer = done;
    });
    isWanted = noteWaiting(input, stored, isOpen);
  };
  let isStored = false;
  try {
    const name = await storePhoto(profileOf(input), place, input.value, taken);
    isStored = name !== undefined;
    if (name !== undefined && isWanted()) enter(input, name);
  } catch (error) {
    window.alert(reasonOf(error));
  } finally {
    answer(isStored);
  }
}

const control = createControl('capture', {
  marker: 'tarn-capture',
  methods: {
    initialize: () => undefined,
    createButton(set) {
      for (const input of inputs(set)) addButton(input, 'camera', words.photoText, () => void capture(input));
      if (set.length) prepareCamera();
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    capture: typeof control;
  }
}
