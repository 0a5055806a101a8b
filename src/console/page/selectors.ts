// The solution and the database that the console works with. A selector shows what the server has taken, and no choice before that.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { clientInfo, storeClientInfo } from '../../data/user';
import { page } from '../../designer/support/page';
import { askServer as ask, type DesignSteps } from '../../designer/support/request';
import { call } from '../../kit/desktop/control';
import { entryOf } from '../editors';
import { databaseNote, optionsFor, selectors, typeOf } from './chosen';
import { install } from './design';
import { goElsewhere } from './place';
import { reloadTree } from './tree';
import { HOME, tabs, workspace } from './workspace';

/** Every selector keeps in its data what the server has taken. */
function show(selector: JQuery, value: string): void {
  selector.data('taken', value);
  call('combobox', selector, 'setValue', value);
  $('#noteDatabase').text(databaseNote());
}

/** Run finds the choices in the client information. */
function tellServer(selector: JQuery, value: string, { done, ...steps }: DesignSteps<string>): void {
  const type = typeOf(selector);
  const keep = (answer: string): void => {
    storeClientInfo(JSON.stringify({ ...clientInfo(), [type]: value }));
    done?.(answer);
  };
  ask({ type, mode: 'set', value }, { ...steps, before: (go) => go(), done: keep });
}

/** What is open and belongs to the former choice: pages to a solution, tables and their like to a database. */
function leftBehind(type: string): JQuery {
  const open = call('tabs', tabs(), 'panels').slice(HOME + 1);
  return type === 'solution' ? open : open.filter((_, panel) => !!entryOf($(panel))?.ofDatabase);
}

/** A choice whose answer got lost may have been taken: the next request finds the session away from its place, and brings it back. */
function choose(selector: JQuery, value: string): void {
  goElsewhere(
    (arrived, failed) =>
      tellServer(selector, value, {
        progress: 'loading',
        done() {
          show(selector, value);
          arrived();
        },
        failed,
      }),
    (objection) => {
      if (objection) {
        page.showError(objection);
        return;
      }
      workspace.closeTabs(leftBehind(typeOf(selector)));
      reloadTree();
    },
  );
}

const handlers = {
  onComboboxLoadSuccess(this: JQuery, rows: Row[]): void {
    const chosen = rows.find(({ selected }) => selected === true);
    if (chosen) show($(this), `${chosen[optionsFor($(this)).valueField ?? 'value']}`);
  },

  onComboboxSelect(this: JQuery, row: Row): void {
    const selector = $(this);
    const former = `${selector.data('taken') ?? ''}`;
    const value = `${row[optionsFor(selector).valueField ?? 'value']}`;
    show(selector, former);
    if (value !== former) void workspace.mayLeave(leftBehind(typeOf(selector)), () => choose(selector, value));
  },
};
install(handlers);

/** The session may stand elsewhere than the selectors show: the server gets their choices. Those that are still empty read their lists. */
export function takeUp(then: () => void, failed: DesignSteps<string>['failed']): void {
  const next = ([selector, ...others]: JQuery[]): void => {
    const taken = selector?.data('taken') as string | undefined;
    if (!selector) then();
    else if (taken) tellServer(selector, taken, { done: () => next(others), failed });
    else {
      call('combobox', selector, 'reload');
      next(others);
    }
  };
  next(selectors());
}

/** Databases have come or gone. */
export function reloadDatabases(): void {
  for (const selector of selectors()) if (typeOf(selector) === 'database') call('combobox', selector, 'reload');
}

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
