// The wizards that write pages: one for each folder of pages.
import $ from 'jquery';
import { text } from '../../data/texts';
import { ownWords } from '../../designer/support/words';
import { databaseNote } from './chosen';
import { design } from './design';

interface Loaders {
  loadServerWizard(table?: string): void;
  loadClientWizard(kind: string, remoteName?: string): void;
  loadReportWizard(): void;
}
const wizard = (): Loaders => (globalThis as unknown as { wizard: Loaders }).wizard;

type Load = (kind: string, known?: string) => void;

/** The page of the dialog, what it makes, its own title, and what runs once it stands. */
const dataPages = ['cwizard', 'New page', 'client', (kind, known) => wizard().loadClientWizard(kind, known)] as const satisfies Wizard;
type Wizard = readonly [page: string, makes: string, title: string, load: Load];
const WIZARDS: Record<string, Wizard | undefined> = {
  server: ['swizard', 'New module', 'server', (_kind, known) => wizard().loadServerWizard(known)],
  client: dataPages,
  bootstrap: dataPages,
  semantic: dataPages,
  report: ['rwizard', 'New report', 'report', () => wizard().loadReportWizard()],
};

let whenDone: (() => void) | undefined;

/** `known` is filled in. `done` runs when the wizard has stored its page. */
export function openWizard(kind: string, known?: string, done?: () => void): void {
  const [page, makes, title, load] = WIZARDS[kind] ?? [];
  if (!page || !makes || !title) return;
  whenDone = done;
  design.openDialog(`${ownWords(makes)} – ${text(title)}${text('wizard')}`, page, {
    width: 820,
    height: 560,
    iconCls: 'icon-wizard',
    script: 'consolewizards',
    onLoad() {
      const note = databaseNote();
      if (note) $('.wizard-head').first().append($('<p class="wizard-hint"></p>').text(note));
      load?.(kind, known);
    },
  });
}

export const wizardHasDone = (): void => whenDone?.();
