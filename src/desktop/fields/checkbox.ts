// A box that stores one of two values.
import $ from 'jquery';
import { asText, common, groupOf, installField, isByUser, makeGroup, markUser } from './group';

interface BoxOptions {
  on?: unknown;
  off?: unknown;
  readonly?: boolean;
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
