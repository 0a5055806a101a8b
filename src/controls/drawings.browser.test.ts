// Fields whose value comes from a pad or a file: what happens late belongs to the row that it was made for.
import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import '../core/model';
import '../core/dialogs';
import '../core/form';
import '../core/adapter/handlers';
import type { UploadOptions } from '../data/records';
import './fileupload';
import './QRcode';
import { draw } from '../../test/support/draw';
import { startPad } from '../kit/pad';
import './signature';
import '../../app/styles/pad.css';

/**
 * Puts a test's fields on the page and returns the first input. `find` sees only inputs inside the
 * markup, so `addBack('input')` adds the root itself when the markup is a bare input, as in the
 * test of the code.
 */
const place = (markup: string): JQuery => $(markup).appendTo(document.body).find('input').addBack('input').first();
/**
 * The percent signs have to be undone first, because `atob` throws on them.
 */
const svgOf = (value: unknown): string => atob(decodeURIComponent(`${value}`));

// Several tests count `img` or `svg` in the whole page, so nothing of the test before may still
// stand there.
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

it('a signature is a picture until a fresh pad takes its place', async () => {
  const field = place('<div><input type="text"></div>');
  field.signature({ height: 100 });
  const box = field.next();
  expect([box.children().length, field.signature('getValue')]).toEqual([0, undefined]);

  field.signature('setValue', '');
  // Set straight after the empty value, which has already asked for a pad. That pad must not
  // replace the picture when it is ready.
  field.signature('setValue', 'PHN2Zz4%3D');
  const later = place('<div><input type="text"></div>');
  later.signature({ height: 100 });
  later.signature('setValue', '');
  await vi.waitFor(() => expect(later.next().find('canvas')).toHaveLength(1)); // by then the first one would have its pad, too
  expect([box.html(), field.signature('getValue')]).toEqual(['<img alt="" src="data:image/svg+xml;base64,PHN2Zz4=">', 'PHN2Zz4%3D']);

  // The value is read in the same turn as the click, so it has to be a complete SVG at once,
  // without waiting for a pad to load.
  field.siblings('button').trigger('click');
  expect(svgOf(field.signature('getValue'))).toMatch(/^<svg.*<\/svg>$/);

  field.signature('setValue', '');
  await vi.waitFor(() => expect(box.find('canvas')).toHaveLength(1));
  expect(field.signature('getValue')).toBe(''); // nobody has signed
  const canvas = box.find('canvas').get(0) as HTMLCanvasElement;
  // The canvas can stand before the pad listens to it, so the strokes wait until its touch action
  // is set.
  await vi.waitFor(() => expect(canvas.style.touchAction).toBe('none'));
  const { left, top } = canvas.getBoundingClientRect();
  // Positions count from the canvas's corner: with x = 10 the pointer is at `left + 10`. The
  // stroke begins on the canvas, and its moves and its end are sent to the window.
  const draw = (type: string, x: number): boolean =>
    (type === 'pointerdown' ? canvas : window).dispatchEvent(
      new PointerEvent(type, {
        clientX: left + x,
        clientY: top + 20,
        pointerId: 1,
        buttons: type === 'pointerup' ? 0 : 1,
        isPrimary: true,
        bubbles: true,
      }),
    );
  draw('pointerdown', 10);
  for (const x of [20, 40, 60]) draw('pointermove', x);
  draw('pointerup', 60);
  const signed = `${field.signature('getValue')}`;
  expect(svgOf(signed)).toContain('<path');
  // Base64 may contain these three characters, so the value must be kept percent-encoded.
  expect(signed).not.toMatch(/[+/=]/);
});

it('a signature is as large as it was written when the phone has been turned and turned back', async () => {
  const box = place('<div class="signature-box" style="width:600px;height:100px;border:0"><input type="text"></div>').parent();
  const drawing = startPad(box[0]);
  await draw(box[0]);
  // The largest x of all strokes, as a measure of how wide the signature is now.
  const size = (): number =>
    Math.round(
      Math.max(
        ...drawing()
          .strokes()
          .flatMap((stroke) => stroke.map(({ x }) => x)),
      ),
    );
  const canvas = box.find<HTMLCanvasElement>('canvas' as never)[0] as HTMLCanvasElement;
  // The widths follow one another on the same pad. What is 60 wide at 600 is 60 * 300 / 600 = 30
  // at 300 and 20 at 200, and must come back to exactly 60. At 900 it stays 60: a signature
  // shrinks to fit, but never grows beyond the size it was written in.
  for (const [width, shown] of [
    [300, 30],
    [600, 60],
    [200, 20],
    [900, 60],
    [600, 60],
  ]) {
    box.width(width);
    await vi.waitFor(() => expect([canvas.width, size()]).toEqual([Math.round(width * window.devicePixelRatio), shown]));
  }
});

it('shows one code, of the value set last', async () => {
  const field = place('<input type="text">');
  field.QRcode({ height: 80 });
  expect(field.QRcode('getValue')).toBeUndefined();
  field.QRcode('setValue', 'first');
  // Follows without waiting, so the first code may still be on its way when the second is asked
  // for.
  field.QRcode('setValue', 'second');
  await vi.waitFor(() => expect($('svg').attr('aria-label')).toBe('second'));
  expect([$('svg').length, $('svg').attr('height')]).toEqual([1, '80']);
});

it('each locked upload field shows its own file', () => {
  const fields = ['a b.png', 'c&d#e.png', ''].map((file) => {
    const field = place('<div><input type="text"></div>');
    field.fileupload({});
    field.fileupload('setValue', file);
    field.fileupload('readonly', true);
    return field;
  });
  // Only the query is compared, since the part before it depends on where the server is.
  const addresses = $('img')
    .get()
    .map((image) => `${image.getAttribute('src')}`.replace(/.*\?/, ''));
  expect(addresses).toEqual(['q=a%20b.png&f=Images', 'q=c%26d%23e.png&f=Images', 'q=&f=Images']);
  fields[0].fileupload('setValue', 'next.png');
  expect($('img').first().attr('src')).toContain('q=next.png&');
  fields[0].fileupload('readonly', false);
  expect([$('img').length, fields[0].is(':visible'), fields[0].prop('disabled')]).toEqual([2, true, false]);
  // The text 'true' locks the field as well, but only the boolean puts the picture in its place,
  // so the count stays at 2.
  fields[0].fileupload('readonly', 'true');
  expect([$('img').length, fields[0].prop('disabled')]).toEqual([2, true]);
});

it('a locked upload field previews a picture, and links to any other file', () => {
  const field = place('<div><input type="text"></div>');
  field.fileupload({});
  field.fileupload('setValue', 'site.png');
  field.fileupload('readonly', true);
  $('.fileupload-picture img').trigger('click');
  expect($('#previewModal img').attr('src')).toMatch(/file\?q=site\.png&f=Images$/);
  // The field is still locked, so setting a value draws the preview anew: the link replaces the
  // picture instead of joining it.
  field.fileupload('setValue', 'a&b.pdf');
  const link = $('.fileupload-picture').children();
  expect([link.length, link.text(), link.attr('href')]).toEqual([1, 'a&b.pdf', expect.stringMatching(/file\?q=a%26b\.pdf&f=Images$/)]);
});

it('a file that arrives after the row has changed is not written into the next one', () => {
  let sent: UploadOptions | undefined;
  // Keeps the upload's callbacks instead of sending anything, so the test decides when the server
  // answers.
  vi.spyOn($.fn.form.methods, 'ajaxSubmit').mockImplementation((_, options) => {
    sent = options;
  });
  const field = place('<div><input type="text"></div>');
  const onSuccess = vi.fn();
  field.fileupload({ onSuccess });
  const upload = (): void => {
    // Keeps the browser's file chooser shut. The file is put into the input by way of a
    // `DataTransfer`, since a script cannot build a `FileList` directly.
    vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(() => undefined);
    field.closest('.input-group').find('button').trigger('click');
    const files = new DataTransfer();
    files.items.add(new File(['x'], 'x.png'));
    const input = $('form.upload-form input').get(0) as HTMLInputElement;
    input.files = files.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  };
  field.fileupload('setValue', '');
  upload();
  // The same empty value again is still another row: `setValue` stores a new `row` object each
  // time, so equal texts don't make two rows the same.
  field.fileupload('setValue', '');
  sent?.success?.('[{"name":"1.png"}]');
  sent?.completion?.();
  expect([field.val(), onSuccess.mock.calls.length]).toEqual(['', 0]);
  // No row change comes between this upload and its answer, so the name is written and the page is
  // told once.
  upload();
  sent?.success?.('[{"name":"2.png"}]');
  expect([field.val(), onSuccess.mock.calls.length]).toEqual(['2.png', 1]);
});
