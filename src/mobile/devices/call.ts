// Phone calls and text messages: a button behind a field with a number, links in grids, and a page with the phone's own address book.
import $ from 'jquery';
import { page } from '../../kit/calls';
import { kit } from '../control/kit';
import { createControl } from '../control/registry';
import { addButton } from '../fields/button';
import { inputs } from './field';
import { readPeople, showPeople } from './people';
import { words } from './texts';

const POPUP = 'popupSMS';
const NUMBER = 'phoneNumber';

/** The document's one pop-up for messages, which a page may bring itself. */
function messagePopup(): HTMLElement {
  const popup = document.getElementById(POPUP) ?? $(`<div id="${POPUP}" data-role="popup" class="ui-content"></div>`).appendTo('body')[0];
  if (!$(popup).find('.sendMessage').length) {
    const message = $('<textarea id="textarea" name="textarea" cols="35" rows="20" aria-label="SMS"></textarea>');
    const send = $('<a href="#" class="sendMessage" data-role="button" data-mini="true" data-theme="b"></a>').text(words.sendText);
    $(popup).empty().append(message, send);
    kit().enhance(popup);
  }
  return popup;
}

/** Does something with a number, when there is one. */
function withNumber(number: string | undefined, act: (number: string) => void): void {
  if (number?.trim()) act(number);
  else window.alert('Phone number is null. Please set it first.');
}

const dial = (number?: string): void => withNumber(number, page.makeAPhoneCall);

/** Whoever has opened it last says where the message goes. */
function writeMessage(numberOf: () => string): void {
  const popup = messagePopup();
  const message = $(popup).find<HTMLTextAreaElement>('textarea');
  const sent = (): void => {
    message.val('');
    kit().closePopup(popup);
  };
  $(popup)
    .find('.sendMessage')
    .off('click')
    .on('click', (event) => {
      event.preventDefault();
      withNumber(numberOf(), (number) => page.sendAMessage(number, `${message.val()}`, sent));
    });
  kit().openPopup(popup);
  message.trigger('focus');
}

const ACTIONS: Record<string, ((input: HTMLInputElement) => void) | undefined> = {
  Phone: ({ value }) => dial(value),
  SMS: (input) => writeMessage(() => input.value),
};

const field = createControl('call', {
  marker: 'tarn-call',
  methods: {
    initialize: () => undefined,
    /** Also a number that can't be changed can be called. */
    createButton(set) {
      for (const input of inputs(set)) {
        const style = input.getAttribute('iconStyle') ?? '';
        const [icon, title] = style === 'SMS' ? ['comment', words.messageText] : ['phone', words.callText];
        addButton(input, icon, title, () => ACTIONS[style]?.(input), true);
      }
    },
  },
});

$(document).on('click.message', 'a.ui-icon-comment[phoneNumber]', (event) => {
  event.preventDefault();
  const number = event.currentTarget.getAttribute(NUMBER) ?? '';
  writeMessage(() => number);
});

const callout = createControl('callout', {
  marker: 'tarn-callout',
  methods: {
    /** A press on an entry chooses its number, and the button below calls it. */
    async initialize() {
      const popup = document.getElementById('FormCallout');
      const people = popup && (await readPeople());
      if (!people) return;
      const button = $(popup).find('.callout').removeData(NUMBER);
      showPeople(popup, people, ({ phoneNumber }, entry) => {
        button.data(NUMBER, phoneNumber);
        $(entry).addClass('is-chosen').siblings().removeClass('is-chosen');
      });
      button.off('click').on('click', (event) => {
        event.preventDefault();
        dial(button.data(NUMBER));
      });
      kit().openPopup(popup);
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    call: typeof field;
    callout: typeof callout;
  }
}
