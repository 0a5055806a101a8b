export { requestsWith } from './division';
export * from './figures';
export { type Save, SaveQueue } from './queue';
export { type ReadSteps, Reads } from './reads';
export { type Merged, RowSet, type RowSetState, rowSets, type Transport } from './rowset';
export { answerTo, isUnderWay, type SendSteps, sendChanges } from './sending';
export { copiesFor, type DetailSet, detailsOf, hasDetails, keepDetails, relate, takeFor } from './waiting';
