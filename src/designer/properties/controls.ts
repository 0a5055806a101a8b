// What the editors ask of the designer that they belong to.
import $ from 'jquery';
import { getPropertyValues, type PropertyRow, type PropertyValues } from '../../data/properties/rows';
import { editor } from '../support/control';

const ask = (designer: JQuery, operation: string, given: unknown): JQuery =>
  $((editor(designer.is('.tarn-report') ? 'report' : 'designer', designer, operation, given) ?? []) as HTMLElement[]);

export const controlsOf = (designer: JQuery, types?: unknown): JQuery => ask(designer, 'getControls', types);
export const controlNamed = (designer: JQuery, id: unknown): JQuery => (id ? ask(designer, 'getControlByID', id).first() : $());

/** The selected control; none while the designer's own properties are shown. */
export const selectedControl = (designer: JQuery): JQuery => $((designer.data('selectedControl') ?? []) as HTMLElement[]);

export const valuesOf = (control: JQuery): PropertyValues => getPropertyValues((control.first().data('properties') ?? []) as PropertyRow[]);
