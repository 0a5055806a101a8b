// What the page's markup asks for by attribute: icons, texts in the user's language, and what a tap opens.
import $ from 'jquery';
import { text } from '../../data/texts';
import { clientInfo } from '../../data/user';
import { setting } from '../../platform/settings';
import { local } from '../../platform/storage';
import { type IconName, icon } from '../icons';
import { call, type MainPage } from '../page';
import { showTitle } from './header';

/** Some captions are made of two texts ("change password"). */
const textOf = (keys = ''): string => keys.split(' ').map(text).join('').trim();

/** Whether the page has a function or control of that name: contacts, announcements and messages may be missing. */
const isThere = (name: string): boolean => name in window || name in $.fn;

function showFacts(): void {
  const { UserName, UserID } = clientInfo() ?? {};
  const facts = [
    ['user', [UserName, UserID ?? local.get('userID')].filter(Boolean).join(' · ')],
    ['database', local.get('database')],
    ['solution', local.get('solution')],
    ['CurrentVersionNumber', setting('currentVersion')],
  ] as const;
  const lines = facts.filter(([, value]) => value);
  $('.session-facts').append(
    lines.flatMap(([key, value = '']) => [$('<dt>').text(text(key).replace(/[:：\s]+$/, '')), $('<dd>').text(value)]),
  );
}

export function fillFixedParts(): void {
  document.documentElement.lang = local.get('langCode') || 'en';
  for (const element of $('[data-needs]').get()) element.hidden = !element.dataset.needs?.split(' ').some(isThere);
  for (const element of $('[data-text]').get()) $('<span>').text(textOf(element.dataset.text)).appendTo(element);
  for (const element of $('[data-icon]').get()) $(element).prepend($('<i>').append(icon(element.dataset.icon as IconName)));
  for (const element of $('[data-label]').get()) element.title = textOf(element.dataset.label);
  $('[data-call], [data-page]').on('click', function (event) {
    event.preventDefault();
    const { id = '', page, text: caption } = this.dataset;
    if (page) call('addTab', id, textOf(caption), page);
    else call(this.dataset.call as keyof MainPage);
  });
  if (!$('.header-title').text()) showTitle(text('Main'));
  showFacts();
}
