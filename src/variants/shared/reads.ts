// Page scripts know the read as `loadRemoteData` and may replace it: whatever reads on these pages goes through it.
import $ from 'jquery';
import { createTransport, type Transport, type Wire } from '../../core/transport';
import type { LoadParams } from '../../data/records';

/** `membersOf` makes what a control asks for into the members that page scripts know. */
export function installTransport(wire: Wire, membersOf = (params: LoadParams): LoadParams => params): void {
  const { loadData: loadRemoteData, ...others } = createTransport(wire);
  const loadData: Transport['loadData'] = (name, params, ...steps) => $.loadRemoteData(name, membersOf(params), ...steps);
  Object.assign($, others, { loadRemoteData, loadData });
}

declare global {
  interface JQueryStatic {
    /** Reads rows, as `$.loadData` does. */
    loadRemoteData: Transport['loadData'];
  }
}
