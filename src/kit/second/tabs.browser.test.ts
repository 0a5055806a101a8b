/*
 * Starts the tabs of two forms whose panes have the same names and checks that a change in one
 * leaves the other alone.
 */
import $ from 'jquery';
import { expect, it } from 'vitest';
import '../../bundles/second';
import '../../../app/styles/second.css';
import { showTab, startTabs, tabOf } from './tabs';

it('leads to the panes of its own form, by a press, a key or the field behind it', () => {
  const form = (id: string): string => `<form id="${id}">
    <div class="ui tabular menu"><a class="item" data-tab="one">1</a><a class="item" data-tab="two">2</a></div>
    <div class="ui tab" data-tab="one"><input></div><div class="ui tab" data-tab="two"><input></div></form>`;
  document.body.innerHTML = form('a') + form('b');
  // Lists the selected entry and the visible pane of both forms in the order of the page, so
  // `a-two a-two` means that the two agree.
  const shown = (): string =>
    $('.ui.tab:visible, .item[aria-selected=true]')
      .get()
      .map((part) => `${part.closest('form')?.id}-${part.getAttribute('data-tab')}`)
      .join(' ');
  startTabs($('.item'));
  expect(shown()).toBe('a-one a-one b-one b-one');
  $('#a .item').get(1)?.click();
  expect(shown()).toBe('a-two a-two b-one b-one');
  $('#b .item')
    .get(1)
    ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(shown()).toBe('a-two a-two b-two b-two');
  const [first, second] = $('#a input').get();
  // The second pane is open by now, so its field is not hidden and there is no tab to show.
  expect(tabOf(second)).toHaveLength(0);
  showTab(tabOf(first));
  expect(shown()).toBe('a-one a-one b-two b-two');
  document.body.textContent = '';
});
