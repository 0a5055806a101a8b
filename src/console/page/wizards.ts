// The wizards that write pages: one for each folder of pages.
import { text } from '../../data/texts';
import { design, install } from './design';

interface Loaders {
  loadServerWizard(): void;
  loadClientWizard(kind: string): void;
  loadReportWizard(): void;
}
const wizard = (): Loaders => (globalThis as unknown as { wizard: Loaders }).wizard;

/** The page of the dialog, its title, its size, and what runs once it stands. */
const dataPages = ['cwizard', 'client', 600, (kind: string): void => wizard().loadClientWizard(kind)] as const;
const WIZARDS: Record<string, readonly [page: string, title: string, width: number, load: (kind: string) => void] | undefined> = {
  server: ['swizard', 'server', 450, () => wizard().loadServerWizard()],
  client: dataPages,
  bootstrap: dataPages,
  semantic: dataPages,
  report: ['rwizard', 'report', 600, () => wizard().loadReportWizard()],
};

export function openWizard(kind: string): void {
  const [page, title, width, load] = WIZARDS[kind] ?? [];
  if (!page || !title) return;
  design.openDialog(`${text(title)}${text('wizard')}`, page, {
    width,
    height: 450,
    iconCls: 'icon-wizard',
    script: 'consolewizards',
    onLoad: () => load?.(kind),
  });
}

const handlers = {
  /** The steps from a table to a running page; each button's value names its own. */
  onStepClick(this: HTMLButtonElement): void {
    if (this.value === 'table') design.editSchema();
    else openWizard(this.value);
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
