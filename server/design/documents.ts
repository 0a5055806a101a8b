// What the designers read and save: pages of the solution, and templates.
import { report } from '../documents/report.ts';
import type { Sheet } from '../documents/table.ts';
import { previewReport } from '../exports.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall, Documents, Modes } from './call.ts';
import { sheetFor } from './control.ts';
import { addressOf, type Control, changePage, type Definition, type Page, pageWith, removePage } from './definitions.ts';
import { commandsMade } from './modules.ts';
import type { PropertyRow } from './propertyEditors.ts';
import { asTable } from './queries.ts';
import { reportKinds } from './reportSheets.ts';
import { templateDocuments } from './templates.ts';

const pageSent = ({ world, solution, fields }: DesignCall): Page => pageWith(world, solution, fields.get('id'));

const pages: Documents = {
  load: (call) => JSON.parse(pageSent(call).CONTENT),
  save: (call, CONTENT) => changePage(call.world, { ...pageSent(call), CONTENT }),
  remove: (call) => removePage(call.world, pageSent(call).ID),
};

const documentsFor = ({ fields }: DesignCall): Documents => (fields.get('template') === 'true' ? templateDocuments : pages);

/** The kinds of all controls, also of those in others. */
const kindsIn = (controls: readonly Control[]): string[] =>
  controls.flatMap(({ type = '', ...members }) => {
    const lists = ['childrens', 'tabs', 'body'].map((name) => members[name]).filter(Array.isArray) as Control[][];
    return [type, ...lists.flatMap(kindsIn)];
  });

/** The definition that was sent, once it has proved to be one. */
export function sentDefinition({ fields }: DesignCall): string {
  const { controls } = fields.json<{ controls?: unknown }>('datas', {}) ?? {};
  if (!Array.isArray(controls)) throw new Refusal('A page definition has a list of controls.');
  return fields.get('datas');
}

const ROWS = 20;

/** The first rows of each command of a module, and which of them no page can save; one that has just been added reads nothing yet. */
function firstRows({ data, files }: DesignCall, page: Page): string {
  const { NAME, CONTENT } = page;
  const readOnly = commandsMade(data, page).flatMap((one) => (one.readOnly ? one.command : []));
  const commands = (JSON.parse(CONTENT) as Definition).controls.filter(({ type, commandText }) => type === 'tarncommand' && commandText);
  const sheets = commands.map(({ id, commandText }): Sheet => {
    const { names, rows } = data.look(`SELECT * FROM ${asTable(`${commandText}`)} LIMIT ${ROWS}`);
    return {
      title: readOnly.includes(`${id}`) ? `${id} (for reading alone)` : `${id}`,
      columns: names.map((field) => ({ field, title: field, width: 0 })),
      rows,
    };
  });
  return files.keep(`${NAME}.html`, report(NAME, `The first ${ROWS} rows of each command`, sheets, []));
}

export const documentModes: Modes = {
  load(call) {
    const definition = documentsFor(call).load(call);
    const kinds = call.fields.get('menuType') === 'report' ? reportKinds : kindsIn(definition.controls);
    const types: Record<string, PropertyRow[]> = Object.fromEntries(kinds.map((kind) => [kind, sheetFor(call, kind)]));
    return { ...definition, types };
  },
  /** For a preview it answers the name of a file: of a page that runs, its address. What can't be shown is not stored either. */
  save: (call) =>
    call.world.data.transaction(() => {
      documentsFor(call).save(call, sentDefinition(call));
      if (call.fields.get('preview') !== 'true') return '';
      const page = pageSent(call);
      if (page.KIND === 'report') return previewReport(call, call.solution, page.NAME);
      return page.KIND === 'server' ? firstRows(call, page) : addressOf(page);
    }),
  remove: (call) => documentsFor(call).remove(call),
};
