// Reports as pages of their own: those that grids open by ReportViewerTemplate.aspx, and those that an entry of the menu opens.
import { basename } from 'node:path';
import { decodeOnce } from '../conditions.ts';
import { commandOf } from '../dataset.ts';
import { designedReport } from '../designedReport.ts';
import { reportPage } from '../exports.ts';
import { Refusal } from '../refusal.ts';
import type { Handler } from './call.ts';

/** "report/NAME.html" */
export const reportEntry: Handler = (call) => {
  const { solution } = call.session();
  // The prefix is cut by its length, then the name is decoded, so "/report/Sales%20List.html"
  // gives "Sales List". Only an ending ".html" goes.
  const name = decodeURIComponent(call.request.path.slice('/report/'.length)).replace(/\.html$/, '');
  const report = designedReport(call, solution, name);
  if (!report) throw new Refusal(`There is no report "${name}".`, 404);
  return call.response.type('html').set('Cache-Control', 'no-store').send(report.page);
};

export const reportTemplate: Handler = (call) => {
  const { query, world, response } = call;
  call.session();
  query.expect('report', 'RemoteName TableName ReportPath WhereString WhereTextString');
  // Only the part before the first dot is used, since the table comes in a field of its own.
  const [module] = query.get('RemoteName').split('.');
  const command = commandOf(module, query.get('TableName'));
  // Backslashes are turned first because basename on POSIX systems splits at "/" alone:
  // "Reports\Orders.rdlc" gives "Orders".
  const id = basename(query.get('ReportPath').replace(/\\/g, '/')).replace(/\.\w+$/, '');
  const where = world.dataset.condition(command, decodeOnce(query.get('WhereString')));
  try {
    const tables = [{ id: 'Master', remoteName: `${module}.${command.command}`, where }];
    return response.type('html').send(reportPage(call, id, tables, {}));
  } catch (error) {
    // The refusal is recognised by its exact message, so that text must stay the same where it is
    // thrown. Other errors pass through unchanged.
    if (error instanceof Refusal && error.message === 'reportNotFound')
      throw new Refusal(`There is no report "${query.get('ReportPath')}".`, 404);
    throw error;
  }
};
