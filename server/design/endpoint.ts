// POST /design: what the design console asks. `type` names the area, `mode` the operation in it; each area is a file here.
import type { Handler } from '../handlers/call.ts';
import { oneOf, Refusal } from '../refusal.ts';
import type { Modes } from './call.ts';
import { choice, database, developerOf, solution } from './choices.ts';
import { coldef } from './coldef.ts';
import { connections } from './connections.ts';
import { control } from './control.ts';
import { menu } from './menu.ts';
import { inSolution } from './modules.ts';
import { sampleData } from './sampleData.ts';
import { schema } from './schema.ts';
import { security } from './security.ts';
import { font, global, log, message, recordlock } from './settings.ts';
import { table } from './table.ts';
import { deploy, deployUsedBy, exportPages, exportTables, imports } from './transfer.ts';
import { views } from './views.ts';

const types: Record<string, Modes> = {
  solution,
  database: { ...database, ...views, ...connections, deploy, usedBy: deployUsedBy },
  menu: { ...menu, export: exportPages },
  table: { ...table, ...sampleData, export: exportTables },
  '': imports, // only these come without a type
  coldef,
  control,
  security,
  schema,
  global,
  log,
  recordlock,
  message,
  font,
};

export const designEndpoint: Handler = async (call) => {
  const developer = developerOf(call);
  if (!developer) throw new Refusal('Timeout');
  const [type, mode] = ['type', 'mode'].map((name) => call.fields.get(name));
  const handler = oneOf('operation', oneOf('area', types, type), mode);
  try {
    const chosen = choice(call.world, developer);
    return (await inSolution(call.world, chosen.solution, () => handler({ ...call, developer, ...chosen }))) ?? '';
  } catch (error) {
    // what the database says of a typed statement is for the developer
    if (error instanceof Error && error.constructor === Error) throw new Refusal(error.message);
    throw error;
  }
};
