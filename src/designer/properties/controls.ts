// What the editors ask of the designer that they belong to.
import $ from 'jquery';
import { getPropertyValues, type PropertyRow, type PropertyValues } from '../../data/properties/rows';
import { run } from '../support/designers';

export const controlsOf = (designer: JQuery, types?: readonly string[]): JQuery => run(designer, 'getControls', types) ?? $();
export const controlNamed = (designer: JQuery, id: unknown): JQuery =>
  (id ? run(designer, 'getControlByID', id)?.first() : undefined) ?? $();

/** The selected control; none while the designer's own properties are shown. */
export const selectedControl = (designer: JQuery): JQuery => $((designer.data('selectedControl') ?? []) as HTMLElement[]);

export const valuesOf = (control: JQuery): PropertyValues => getPropertyValues((control.first().data('properties') ?? []) as PropertyRow[]);
