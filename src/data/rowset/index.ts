export * from './figures';
export { type Save, SaveQueue } from './queue';
export { type ReadSteps, RowSet, type RowSetState, rowSets, type Transport } from './rowset';
export { isUnderWay, type SendSteps, sendChanges } from './sending';
