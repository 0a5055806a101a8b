// Page scripts know the read as `loadRemoteData` and may replace it: whatever reads on these pages goes through it.
import $ from 'jquery';
import { createTransport, type Transport, type Wire } from '../../core/transport';

export function installTransport(wire: Wire): void {
  const { loadData: loadRemoteData, ...others } = createTransport(wire);
  const loadData: Transport['loadData'] = (...given) => $.loadRemoteData(...given);
  Object.assign($, others, { loadRemoteData, loadData });
}

declare global {
  interface JQueryStatic {
    loadRemoteData: Transport['loadData'];
  }
}
