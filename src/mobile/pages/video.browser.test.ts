// Videos that the links of a grid lead to.
import $ from 'jquery';
import { expect, it, vi } from 'vitest';
import * as pageKit from '../../kit/mobile';
import { setKit } from '../control/kit';
import { getFormatedValue } from '../values/formatter';
import './video';

// The handler in video.ts gets its popups from kit(), so this comes before any press.
setKit(pageKit);

it('plays from the folder of its own column until it is closed; one that cannot be played says so', async () => {
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => undefined);
  // The second format names no volume. The 0.5 expected below must then come with the link, since
  // play itself would take 0 for a missing one.
  const links = ['media,folder:Films,volume:1', 'media,folder:tours'].map((format) => getFormatedValue('a 1.mp4', format));
  document.body.innerHTML = `<div data-role="page" id="list">${links.join('')}</div>`;
  pageKit.changePage('#list');
  const press = (at: number): unknown[] => {
    $('#list a.ui-icon-video').get(at)?.click();
    const [{ src, volume }] = $<HTMLVideoElement>('.ui-popup-active video').get();
    return [new URL(src).pathname, volume];
  };
  expect(press(0)).toEqual(['/films/a%201.mp4', 1]);
  $('.ui-popup-active [data-rel="back"]').get(0)?.click();
  expect($('video').length).toBe(0);

  expect(press(1)).toEqual(['/tours/a%201.mp4', 0.5]);
  // Once, though two videos were started: the first had left the page, and an error after that is
  // not told.
  await vi.waitFor(() => expect(alert).toHaveBeenCalledTimes(1));
  expect(alert.mock.lastCall?.[0]).toBeTruthy();
  expect($('video').length).toBe(0);
  alert.mockRestore();
});
