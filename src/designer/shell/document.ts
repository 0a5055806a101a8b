// A designer's document comes from the server and goes back there. What could not be read is never saved: an empty page would take its place.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { text } from '../../data/texts';
import { hasWindow } from '../properties/window';
import { editorOptions, tellConsole } from '../support/control';
import { designerName, run } from '../support/designers';
import { endEditing } from '../support/editing';
import { page } from '../support/page';
import { askServer, type DesignFields } from '../support/request';
import { saveFor } from '../support/saving';
import { mayReplace, versionOf } from '../support/versions';
import { designerOf } from './state';
import type { Definitions, DesignerOptions, PageDocument, Preview } from './types';

const optionsFor = (set: JQuery): DesignerOptions => editorOptions<DesignerOptions>(set, designerName(set));

const tell = (set: JQuery, event: 'onBeforeLoad' | 'onLoadSuccess' | 'onBeforeSave'): void => optionsFor(set)[event]?.call(set[0]);

const named = (set: JQuery, mode: 'load' | 'save'): DesignFields => {
  const { id, type, template } = optionsFor(set);
  return { type: 'menu', mode, id, menuType: type, template: template ? 'true' : '' };
};

function showUnread(set: JQuery): void {
  const again = $('<button type="button" class="button"></button>').text(text('tryAgain'));
  again.on('click', () => void run(set, 'load'));
  $('<div class="designer-unread"></div>')
    .append($('<div class="notice" role="alert"></div>').append($('<p></p>').text(text('notRead')), again))
    .appendTo(set);
}

type Answer = PageDocument & { types?: Definitions };

function show(set: JQuery, { types, ...document }: Answer): void {
  const designer = designerOf(set);
  designer.document = document;
  designer.versions.is(versionOf(document));
  designer.canvas.read(document.controls, types ?? {});
  designer.script.fill(document.script ?? '');
  optionsFor(set).desc = document.desc;
  run(set, 'reloadControlIDs');
}

/** Reads the document anew, in the place of what is shown. A window of an editor keeps the row that it belongs to. */
export function load(set: JQuery): void {
  if (hasWindow(set)) return;
  const designer = designerOf(set);
  const read = {};
  designer.read = read;
  const ifNewest = (work: () => void): void => {
    if (designer.read === read && set[0].isConnected) work();
  };
  tell(set, 'onBeforeLoad');
  askServer<PageDocument>(named(set, 'load'), {
    json: true,
    isRead: true,
    progress: 'loading',
    done: (document) =>
      ifNewest(() => {
        set.children('.designer-unread').remove();
        show(set, document);
        tell(set, 'onLoadSuccess');
      }),
    failed: (request) =>
      ifNewest(() => {
        set.children('.designer-unread').remove();
        if (!designer.document) showUnread(set);
        page.showError(request);
      }),
  });
}

function documentOf(set: JQuery): PageDocument {
  const { document, canvas, script } = designerOf(set);
  const { desc } = optionsFor(set);
  const text = script.getValue();
  const isChanged = text !== (document?.script ?? '');
  return { ...document, controls: canvas.write(), ...(isChanged && { script: text }), ...(desc !== undefined && { desc }) };
}

/** An edit has ended as it began. What was typed meanwhile has been told as a change. */
export function noteDropped(set: JQuery): void {
  const { document, versions } = designerOf(set);
  if (document && versions.isStored(versionOf(documentOf(set)))) tellConsole(set, designerName(set), 'onSaveSuccess');
}

/** The version that the server has now; nothing when that can't be read, which is told. */
const versionThere = (set: JQuery): Promise<string | undefined> =>
  new Promise((done) =>
    askServer<Answer>(named(set, 'load'), {
      json: true,
      isRead: true,
      progress: 'saving',
      done: ({ types, ...document }) => done(versionOf(document)),
      failed(request) {
        const { onRefused } = optionsFor(set);
        const told = (): void => page.showError(request);
        if (onRefused && !request.isGivenUp && !isUnanswered(request)) onRefused(documentOf(set), told);
        else told();
        done(undefined);
      },
    }),
  );

/** Stores the document once the edit in the grid has ended well; `open` shows what the server has made of it. */
export function save(set: JQuery, open?: () => Preview): void {
  const { document, grid, versions } = designerOf(set);
  let preview: Preview | undefined;
  let version = '';
  const store = (): void =>
    void saveFor<string>(set[0], {
      inserted: [],
      async request() {
        preview = open?.();
        const there = await versionThere(set);
        if (there === undefined) {
          preview?.close();
          return undefined;
        }
        tell(set, 'onBeforeSave');
        const datas = documentOf(set);
        version = versionOf(datas);
        if (!versions.allow(there, version)) {
          preview?.close(); // the question would stand behind it
          if (!(await mayReplace())) return undefined;
          preview = open?.();
        }
        versions.sends(version);
        return { ...named(set, 'save'), datas, preview: preview ? 'true' : '' };
      },
      done(answer) {
        versions.is(version);
        tellConsole(set, designerName(set), 'onSaveSuccess');
        preview?.show(answer);
      },
      failed: () => preview?.close(),
    });
  if (document) endEditing(grid, store);
  else run(set, 'load');
}
