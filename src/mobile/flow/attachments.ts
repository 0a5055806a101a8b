// The files that go with a workflow item: their list on an action page, and pictures that are added to it.
import $ from 'jquery';
import { fileNames } from '../../data/workflow/receivers';
import { noteAddition } from '../../kit/waiting';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { textOf } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { failureOn } from './sending';

const PICTURE = /\.(jpe?g|png|gif|webp|bmp|svg|heic|avif)$/i;
const MARGIN = 25;

export const fileAddress = (...path: string[]): string => `${baseAddress()}/WorkflowFiles/${path.map(encodePath).join('/')}`;

/** Shows a picture in the page's pop-up for them. */
export function showPicture(element: HTMLElement, address: string, name: string): void {
  const [popup] = $(pageAround(element) ?? document.body).find<HTMLElement>('#popupDialog');
  if (!popup) return;
  $(popup).find('img.preview').attr({ src: address, alt: name });
  kit().openPopup(popup, { width: window.innerWidth - MARGIN });
}

const listIn = (root: HTMLElement): JQuery => $(root).find('ul.files');

export const attachedIn = (root: HTMLElement): string[] =>
  listIn(root)
    .children()
    .get()
    .map((entry) => `${$(entry).data('name')}`);

function addFile(root: HTMLElement, name: string): void {
  const isPicture = PICTURE.test(name);
  const address = fileAddress(name);
  const show = $('<a></a>').text(name).attr('href', address);
  if (!isPicture) show.attr({ target: '_blank', rel: 'external noopener' });
  const remove = $('<a href="#" data-icon="delete"></a>').text(textOf('datagrid', 'deleteText'));
  const entry = $('<li></li>').data('name', name).append(show, remove).appendTo(listIn(root));
  if (isPicture)
    show.on('click', (event) => {
      event.preventDefault();
      showPicture(root, address, name);
    });
  remove.attr('title', remove.text()).on('click', (event) => {
    event.preventDefault();
    entry.remove();
  });
}

export function showFiles(root: HTMLElement, attachments: unknown): void {
  listIn(root).empty();
  for (const name of fileNames(attachments)) addFile(root, name);
  for (const list of listIn(root)) kit().refresh(list as HTMLElement);
}

let photos: Promise<typeof import('./photos')> | undefined;
const loadPhotos = (): Promise<typeof import('./photos')> => {
  photos ??= import('./photos').catch((error) => {
    photos = undefined; // the press tries again
    throw error;
  });
  return photos;
};

/** For pages with a button that adds pictures. */
export const preparePhotos = (): void => void loadPhotos().then(({ prepare }) => prepare(), console.error);

/** Lets the user pick a picture and has the server keep it. An action that is sent meanwhile waits for it. */
export async function addPhoto(root: HTMLElement): Promise<void> {
  const { choose, store } = await loadPhotos();
  const picture = await choose().catch(() => undefined);
  if (!picture) return;
  const end = kit().showLoading({ text: textOf('flow', 'UploadText') });
  const added = store(picture, (responseText) => failureOn(root)({ responseText, status: responseText ? 500 : 0 })).then((name) => {
    end();
    if (name) addFile(root, name);
    for (const list of listIn(root)) kit().refresh(list as HTMLElement);
    return !!name;
  });
  noteAddition(root, added);
  await added;
}
