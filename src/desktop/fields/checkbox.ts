// A box that stores one of two values.
import $ from 'jquery';
import { asText } from '../../data/values';
import { common, groupOf, installField, isByUser, makeGroup, markUser } from './group';

export interface BoxOptions {
  /** What is stored for a ticked box, such as 'Y'. */
  on?: unknown;
  /** What is stored for one that is not ticked, such as 'N'. */
  off?: unknown;
  /** Nobody can change the value. */
  readonly?: boolean;
  /** Greys the box out: nobody can change or reach it. */
  disabled?: boolean;
}

const optionsFor = (source: Element): BoxOptions => ($(source).data('checkbox') as { options: BoxOptions } | undefined)?.options ?? {};

const methods = {
  ...common<BoxOptions>('checkbox', (source, { disabled, readonly }) => {
    const { shown } = makeGroup(source, 'checkbox', 'checkbox');
    shown.prop('disabled', !!disabled).attr('aria-readonly', readonly ? 'true' : null);
    shown.on('click', (event) => {
      const { on, off, readonly } = optionsFor(source);
      if (readonly) {
        event.preventDefault();
        return;
      }
      markUser(source);
      methods.setValue($(source), shown.prop('checked') ? on : off);
    });
  }),
  setValue(set: JQuery, value?: unknown): void {
    for (const source of set.get()) {
      const own = groupOf(source);
      if (!own) continue;
      own.value.value = asText(value);
      if (!isByUser(source)) own.shown.prop('checked', asText(value) !== '' && asText(value) === asText(optionsFor(source).on));
      markUser(source, false);
    }
  },
  readonly(set: JQuery, readonly = true): void {
    for (const source of set.get()) {
      optionsFor(source).readonly = readonly;
      groupOf(source)?.shown.attr('aria-readonly', readonly ? 'true' : null);
    }
  },
};

installField('checkbox', methods);

declare module '../../kit/desktop/control' {
  interface Controls {
    checkbox: typeof methods;
  }
}
