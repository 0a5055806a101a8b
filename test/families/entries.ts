// What every kind of field promises whoever enters something, the same in each family: what was entered last is what is stored.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { phone } from '../../src/platform/phone';
import { attempt, enter, press } from '../support/hand';
import { type } from '../support/keys';
import { tell } from '../support/tell';
import { type Control, type Format, User, until } from './page';

/** The control of a kind of field, in the families that have it. */
type Has = Partial<Record<string, Control>>;

/**
 * The tests put their spies on the members of this object, so it has to be the one that the pages
 * use as well.
 */
const port = phone();
const ITEMS = "items:[{value:'1',text:'One'},{value:'2',text:'Two'}]";
const REGIONS = "remoteName:'sBasic.Region',valueField:'RegionID',textField:'RegionDescription'";
/**
 * The table and columns of `REGIONS` once more, under the option names that the phone pages know.
 */
const AREAS = "remoteName:'sBasic.Region',tableName:'Region',valueMember:'RegionID',displayMember:'RegionDescription'";
const CHOICES = `multiple:true,${REGIONS}`;
/**
 * With this a code fills in the product's name too: 901 brings r901. The stored name thus tells
 * whether the row behind the code had arrived before the save.
 */
const MATCHES = "columnMatchs:[{sourceField:'RegionDescription',targetField:'ProductName'}]";

/** What is late comes when the test says so. */
let waiting: (() => void)[] = [];
/**
 * A late promise stays open until `comes` calls what it has left in `waiting`; any other is done
 * at once.
 */
const inTime = (isLate: boolean): Promise<void> => (isLate ? new Promise((done) => void waiting.push(done)) : Promise.resolve());
/**
 * Releases both sorts of lateness: promises held in this module and answers held by the server.
 * `splice` empties the list as it is read, so nothing is released twice, and a call with nothing
 * waiting does no harm.
 */
async function comes(): Promise<void> {
  for (const goOn of waiting.splice(0)) goOn();
  await tell('release');
}

/**
 * How things stand before a test acts. Leaving out `unit` stores "old", while null stores an empty
 * unit, since a default replaces undefined alone.
 */
interface Opening {
  /** The unit that is stored. */
  unit?: string | null;
  /** Options of the label. */
  label?: string;
  /** What the server does with a request of the page. */
  order?: { match: string; hold?: boolean; times?: number; title?: string };
  /** The product is only looked at. */
  isSeen?: boolean;
}

/** A product whose unit is entered in the field that is tried. */
class FieldUser extends User {
  /**
   * Sets up one product and two regions, shows a list with its form, and opens the product in that
   * form. When it returns, the form can be filled in or, with `isSeen`, looked at.
   */
  async opens(control: Control, { unit = 'old', label = '', order, isSeen }: Opening = {}): Promise<void> {
    await this.begins('delete from Products where ProductID > 1', "insert into Region values (901, 'r901'), (902, 'r902')");
    await tell('query', { sql: "update Products set ProductName = 'p', Unit = ?", values: [unit] });
    // This must come before the page is shown, because some fields read their list as soon as they
    // are drawn.
    if (order) await tell('next', order);
    const grid = this.format.grid(
      'dg',
      "remoteName:'sBasic.Products',editForm:'df',viewCommandVisible:true,editCommandVisible:true,autoApply:true",
      ["field:'ProductID'"],
      [],
    );
    // The name stands beside the field under test so that a test can change something, and thus
    // have something to save, without touching the unit.
    const fields = [
      ['ProductID', ''],
      ['ProductName', ''],
      ['Unit', label, control],
    ] as const;
    this.shows(grid + this.format.form('df', "remoteName:'sBasic.Products'", fields), control[0]);
    await this.waits();
    // With a title the server refuses, and the page says so in its own time. That message has to
    // come and be closed before the row is pressed.
    if (order?.title && this.format.name !== 'desktop') await until(() => this.format.answer('ok')); // there lists are read when they open
    await this.dismisses();
    await this.row(0, isSeen ? 'viewRow' : 'edit_row');
  }

  /** The unit and the name that are stored. */
  async stored(): Promise<string> {
    const [{ Unit, ProductName }] = await this.asks('select * from Products');
    return `${Unit} ${ProductName}`;
  }

  /**
   * Two updates with the same values leave the same table as one, so a doubled save shows in this
   * count alone.
   */
  get saves(): Promise<number> {
    return this.asked(/^update/);
  }

  /** The part of the form with the field. */
  get part(): JQuery {
    // At the desktop `field` finds nothing but a text part inside the control, so the search
    // starts from the named element instead.
    const unit = this.format.name === 'desktop' ? $('#df [textboxname=Unit]') : this.field('df', 'Unit');
    // Each family wraps a field in an element of its own, and the nearest that fits is taken. A
    // `.field` without a label is passed over, as it may be an inner piece of the control.
    return unit.closest('.form-editor, .field:has(label), td, [data-role=fieldcontain]');
  }

  /** Presses the sign beside the field. */
  async opensField(): Promise<void> {
    await press(() => this.part.find('button, a').get(0));
  }

  /** What the field's own input shows. */
  get shownUnit(): unknown {
    return this.field('df', 'Unit').val();
  }

  /** Types over what stands in the field, and stays there. */
  async types(text: string): Promise<void> {
    await enter(() => this.field('df', 'Unit').get(0), text, type);
  }

  /** Chooses an entry as soon as it shows, be it in a list or a dialog. */
  async chooses(value: string): Promise<void> {
    // An entry is known by its value. A box without any value fits too, which is how the single
    // box of a switch is found.
    const entries = `option[value="${value}"], input[value="${value}"], [type=checkbox]:not([value])`;
    // At the desktop the choices may stand outside the field, in a list or dialog that opens from
    // its sign. This is settled before the sign is pressed, and decides whether the whole page or
    // just the field is searched.
    const isBeside = this.format.name === 'desktop' && !this.part.find(entries).length;
    if (isBeside) await this.opensField();
    const found = (): JQuery =>
      isBeside ? $(`[role=option]:contains(r${value}), dialog[open] input[value="${value}"]`) : this.part.find(entries);
    await until(() => found().length);
    // An option in a closed list cannot be pressed, so its value is entered into the list itself.
    // Where a switch button stands in for the list, that is pressed instead.
    const list = found().parent('select').get(0);
    const sides = this.part.find('button[role=switch]').get(0); // which phone pages show in the place of the list
    if (list && !sides) await enter(() => list, value);
    else await press(() => sides ?? found().get(0));
    // A dialog of choices has to be confirmed as well. The one around the form itself is ruled
    // out, or this would press the form's own OK.
    const dialog = found().closest('dialog:not(:has(#df))');
    if (dialog.length) await press(() => dialog.find('button:contains(OK)').get(0));
  }

  /** A page script lets the field's list have the rows of this condition alone. */
  narrows([control]: Control, where: string): void {
    // A control's name is also that of its jQuery method: for ['combobox', ...] this calls
    // `combobox('setWhere', where)` on the field.
    ($(this.field('df', 'Unit')) as unknown as Record<string, (operation: string, where: string) => void>)[control]('setWhere', where);
  }

  /** Presses with the mouse; the second half of a double press may meet another place. */
  clicks(place: Element, half: 1 | 2 = 1): void {
    // All three events are sent, since a control may act on any of them and not just on the click.
    for (const type of ['mousedown', 'mouseup', 'click'])
      place.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: half }));
  }

  /**
   * Goes on until no message is left, as closing one may reveal another. It does not wait for
   * messages that have yet to come.
   */
  async dismisses(): Promise<void> {
    while (this.format.answer('ok')) await this.answers();
  }
}

/**
 * A late answer waits for `comes`; a refused one ends in an error instead of a value. Both can be
 * set, which gives an error that comes late.
 */
interface Answer {
  isLate: boolean;
  isRefused?: boolean;
}

/** What comes from others: a user can confirm the form before it is there. */
interface Late {
  what: string;
  has: Has;
  /**
   * Prepares the outside service to give this text in the way asked for, then acts as the user
   * would. It returns without the late answer, so that the test can press OK in between.
   */
  enters(user: FieldUser, text: 'a' | 'b', answer: Answer): unknown;
  /** How "a" and "b" are stored. */
  stored: Record<'a' | 'b', RegExp>;
  /** Where the sign beside the field takes no second press before the first answer. */
  oneByOne?: string[];
  /** Where nothing at all takes a press before that. */
  covers?: string[];
  /** What is stored when it does not come; else the form stays open. */
  without?: string;
}

/**
 * The stored name may be longer than the text that was given, as a file is sent as "b.txt". The "
 * p" at the end is the product's name, which must stay as it was.
 */
const NAMES = { a: /^a\S* p$/, b: /^b\S* p$/ };
/** Their codes, and where they are. */
export const AT = { a: 901, b: 902 };

/**
 * `ALL` takes the controls of its photo, file, place and code from this table by index, 0 to 3. A
 * new entry therefore belongs at the end, or those indexes must follow.
 */
const LATE: Late[] = [
  {
    what: 'a photo that the browser still makes smaller',
    has: { app: ['capture'], edition: ['capture'], phone: ['capture'] },
    stored: NAMES,
    async enters(user, text, { isLate, isRefused }) {
      vi.spyOn(port.camera, 'take').mockImplementation(async (_settings, chosen) => {
        // Called before the wait, so the page knows that a picture has been chosen while its
        // content is still to come.
        chosen?.();
        await inTime(isLate);
        return { address: '', name: text, content: new Blob([isRefused ? '' : text]) };
      });
      vi.spyOn(port.transfer, 'upload').mockImplementation(async (content) => {
        // The content decides the answer: "b" is uploaded as the name b with `ret` 0, while the
        // empty content of a refused photo gives `ret` 1 and the message about the disk.
        const name = await content.text();
        return JSON.stringify({ ret: name ? 0 : 1, message: name || 'The disk is full' });
      });
      await user.opensField();
    },
  },
  {
    what: 'a file',
    oneByOne: ['app', 'edition', 'alternate', 'desktop'],
    covers: ['desktop'],
    has: {
      app: ['fileupload'],
      edition: ['fileupload'],
      alternate: ['fileupload'],
      desktop: ['fileupload'],
      phone: ['file', '', 'input type="file"'],
    },
    stored: NAMES,
    async enters(user, text, { isLate, isRefused }) {
      const name = `${text}.txt`;
      // The server picks out the upload by the file's name, which makes it possible to hold one of
      // two uploads and let the other pass. When nothing is refused, spreading false adds no
      // title.
      await tell('next', { match: name, hold: isLate, ...(isRefused && { title: 'The disk is full' }) });
      // A click on a file input would open the browser's own chooser, which a test cannot work.
      // One click is swallowed, and the file is put in by hand below.
      vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(() => undefined);
      const { part } = user; // the form with the file comes between the field and its text
      if (user.format.name !== 'phone') await user.opensField();
      const [chooser] = part
        .find<HTMLInputElement>('input[type=file]' as never)
        .get()
        .slice(-1);
      // An input accepts files just as a FileList, and a DataTransfer can supply one. Setting them
      // sends no event, so `change` has to follow by hand.
      const files = new DataTransfer();
      files.items.add(new File(['x'], name));
      chooser.files = files.files;
      chooser.dispatchEvent(new Event('change', { bubbles: true }));
    },
  },
  {
    what: 'the place where the user is',
    oneByOne: ['app', 'edition'],
    has: { app: ['place', "valueType:'latlng'"], edition: ['place', "valueType:'latlng'"] },
    stored: { a: /^901,901 p$/, b: /^902,902 p$/ },
    without: 'old p',
    // Both coordinates get the same number, so "b" is stored as 902,902. Without a position the
    // field keeps "old" and the form can still be saved, which is what `without` says.
    async enters(user, text, { isLate, isRefused }) {
      vi.spyOn(port.position, 'current').mockImplementation(async () => {
        await inTime(isLate);
        if (isRefused) throw { code: 2 };
        return { lat: AT[text], lng: AT[text] };
      });
      await user.opensField();
    },
  },
  {
    what: 'what belongs to a typed code',
    has: {
      app: ['refval', `${REGIONS},${MATCHES}`],
      edition: ['refval', `${REGIONS},columnMatches:[{sourceFieldName:'RegionDescription',targetFieldName:'ProductName'}]`],
      desktop: ['refval', `${REGIONS},${MATCHES},editable:true`],
    },
    stored: { a: /^901 r901$/, b: /^902 r902$/ },
    async enters(user, text, { isLate, isRefused }) {
      // Refused twice, so that a second request for the same code does not bring the row after
      // all.
      await tell('next', { match: `${AT[text]}`, times: isRefused ? 2 : 1, hold: isLate, ...(isRefused && { title: 'Busy' }) });
      await user.fills({ Unit: AT[text] });
    },
  },
];

/**
 * Keeps the kinds that the family has a control for, and puts that control beside the rest of the
 * entry. A kind that it lacks gives no test at all, so the tests need no exceptions for it.
 */
export const here = <Kind extends { has: Has }>({ name }: Format, kinds: Kind[]): (Kind & { control: Control })[] =>
  kinds.flatMap((kind) => {
    const control = kind.has[name];
    return control ? [{ ...kind, control }] : [];
  });

/** Entries that are no value yet, and how they are completed. */
export const HALF: { what: string; has: Has; half: string; whole: string; stored: string }[] = [
  {
    what: 'a date',
    has: { app: ['datebox'], edition: ['datebox'], alternate: ['datebox'], desktop: ['datepicker', 'editable:true'], phone: ['datebox'] },
    half: '2027-02-30',
    whole: '2027-02-28',
    stored: '2027-02-28',
  },
  {
    what: 'a time',
    has: {
      app: ['timebox'],
      edition: ['datebox', "format:'hh:ii',minView:'time'"],
      alternate: ['datebox', "dateType:'time'"],
      phone: ['time'],
    },
    half: '25:10',
    whole: '9:10',
    stored: '09:10',
  },
  { what: 'a number', has: { desktop: ['numberbox'] }, half: '12 or so', whole: '12', stored: '12' },
  { what: 'an entry of a list', has: { desktop: ['combobox', ITEMS] }, half: 'Tw', whole: 'Two', stored: '2' },
  { what: 'a code', has: { desktop: ['refval', `${REGIONS},editable:true`] }, half: '9', whole: '901', stored: '901' },
  {
    what: 'one of several codes',
    has: { desktop: ['selectoptions', `${CHOICES},editable:true`] },
    half: '902,9',
    whole: '902,901',
    stored: '902,901',
  },
];

/** Fields whose choices are ticked in a dialog. */
const DIALOGS: { has: Has }[] = [
  {
    has: {
      app: ['selectoptions', `mode:'dialog',${CHOICES}`],
      edition: ['selectoptions', `mode:'dialog',${CHOICES}`],
      alternate: ['selectoptions', `mode:'dialog',${CHOICES}`],
      desktop: ['selectoptions', CHOICES],
    },
  },
];

/** Fields whose sign opens what can be picked, and a piece of that. */
const OPENING: { what: string; has: Has; piece: string }[] = [
  { what: 'a day', has: HALF[0].has, piece: '.flatpickr-day:contains(15)' },
  {
    what: 'a row',
    has: {
      app: ['refval', REGIONS],
      edition: ['refval', REGIONS],
      alternate: ['refval', REGIONS],
      desktop: ['refval', REGIONS],
    },
    piece: '.lookup-dialog tbody td, dialog .datagrid tbody td',
  },
  { what: 'a choice', has: DIALOGS[0].has, piece: '[type=checkbox]' },
  { what: 'an entry', has: { desktop: ['combobox', REGIONS] }, piece: '[role=option]' },
];

const FUZZY = `${REGIONS},queryMode:'fuzzy',pageSize:9`;
/**
 * This leaves 901 and shuts out 902. A search for "r90" fits both, so a search that forgot the
 * condition would show r902.
 */
const OWN = `${FUZZY},whereStr:'RegionID < 902'`;
/**
 * The same limit as a list of conditions. The doubled backslashes leave \' in the option, which
 * keeps the inner quotes from ending the value: constant['902'] arrives whole.
 */
const ITEMS_ONLY = `${FUZZY},whereItems:[{field:'RegionID',operator:'<',value:'constant[\\'902\\']'}]`;
const SEARCHED: { what: string; has: Has }[] = [
  { what: 'its condition', has: { app: ['refval', OWN], edition: ['refval', OWN], alternate: ['refval', OWN] } },
  { what: 'its list of conditions', has: { app: ['refval', ITEMS_ONLY], edition: ['refval', ITEMS_ONLY] } },
];

const PAD: Control = ['signature', "format:'svg'", 'div'];

const SIDES = "onValue:'Y',offValue:'N'";
const SWITCH = ['', '', 'select data-role="flipswitch"', '<option value="N">No</option><option value="Y">Yes</option>'] as const;
const NUMBER: Control = ['', '', 'input type="number" step="any"'];
const AMOUNT: Control = ['', '', 'input type="text" inputmode="decimal"'];
const LINES: Control = ['', '', 'textarea'];

/**
 * One kind of field with its control in each family. The optional members decide which tests it
 * gets: `typed` and `chosen` each add one, and `shows` takes away the one about required fields.
 */
interface Kind {
  what: string;
  has: Has;
  /** A value that the control would write otherwise, or knows nothing of. */
  odd: string;
  /** It shows something from the start, with which its user may be content. */
  shows?: boolean;
  /** What is entered straight before OK, and how that is stored. */
  typed?: [text: string, stored: string];
  /**
   * What is stored need just contain this: in a date made of lists, 2027 is merely the year.
   */
  chosen?: string;
  /**
   * For a control that has to be brought to its empty state by hand before the test of required
   * fields presses OK.
   */
  clears?(user: FieldUser): unknown;
}

/**
 * Reads entries of `HALF` and `LATE` while the module loads, so both must be declared above it.
 * The odd values are such as a control would gladly tidy up: "1,250.555" in a number field must
 * not turn into 1250.555 when nobody has touched it.
 */
export const ALL: Kind[] = [
  {
    what: 'a text',
    has: { app: [''], edition: [''], alternate: [''], desktop: ['textbox'], phone: [''] },
    odd: ' x  "y" ',
    typed: ['new', 'new'],
  },
  {
    what: 'a text of several lines',
    has: { app: LINES, edition: LINES, alternate: LINES, desktop: ['textbox', 'multiline:true'], phone: LINES },
    odd: ' x\r\n\ty\n',
    typed: ['new', 'new'],
  },
  {
    what: 'a number',
    has: { app: NUMBER, edition: NUMBER, alternate: NUMBER, desktop: ['numberbox', 'precision:1'], phone: NUMBER },
    odd: '1,250.555',
    typed: ['12.5', '12.5'],
  },
  {
    what: 'an amount in a text field',
    has: { app: AMOUNT, edition: AMOUNT, alternate: AMOUNT, phone: AMOUNT },
    odd: '1,250.555',
    typed: ['1,250.50', '1250.50'],
  },
  {
    what: 'a switch',
    has: { app: ['switch', SIDES], edition: ['switch', SIDES], desktop: ['checkbox', "on:'Y',off:'N'"], phone: SWITCH },
    odd: 'maybe',
    chosen: 'Y',
    shows: true,
  },
  {
    what: 'a slider',
    has: {
      app: ['slider', 'max:9'],
      edition: ['slider', 'max:9'],
      desktop: ['slider', 'max:9'],
      phone: ['', '', 'input type="range" max="9"'],
    },
    odd: '12.5',
    shows: true,
  },
  { what: 'a date in lists', has: { app: ['dateselect', "format:'yyyy-mm-dd'"] }, odd: '113/02/', shows: true, chosen: '2027' },
  { what: 'a date', has: HALF[0].has, odd: '2015-08-28T10:20:00', typed: ['2027/3/28', '2027-03-28'] },
  {
    what: 'a month',
    has: {
      app: ['datebox', "format:'yyyy-mm',minView:'year'"],
      edition: ['datebox', "format:'yyyy-mm',minView:'year'"],
      alternate: ['datebox', "dateType:'month'"],
      phone: ['datebox', "format:'yyyy-mm'"],
    },
    odd: '2015-08-28',
    typed: ['2027/3', '2027-03(-01)?'],
  },
  { what: 'a time', has: HALF[1].has, odd: '9:05:30', typed: ['830', '08:30'] },
  { what: 'a code', has: { ...LATE[3].has, alternate: ['refval', REGIONS], phone: ['refval', AREAS] }, odd: '007' },
  {
    what: 'a list',
    has: {
      app: ['combobox', REGIONS, 'select'],
      edition: ['combobox', REGIONS, 'select'],
      alternate: ['combobox', REGIONS, 'select'],
      desktop: ['combobox', REGIONS],
      phone: ['selects', AREAS, 'select'],
    },
    odd: 'gone',
    chosen: '901',
  },
  {
    what: 'choices',
    has: {
      app: ['selectoptions', CHOICES],
      edition: ['selectoptions', CHOICES],
      alternate: ['selectoptions', CHOICES],
      desktop: ['selectoptions', CHOICES],
      phone: ['checkboxes', AREAS, 'div'],
    },
    odd: '3,gone,1',
    chosen: '901',
  },
  { what: 'a file', has: LATE[1].has, odd: 'a & b.PDF' },
  { what: 'a photo', has: LATE[0].has, odd: 'gone' },
  { what: 'a place', has: LATE[2].has, odd: ' 1,1 ', typed: ['Mill Road 3', 'Mill Road 3'] },
  { what: 'a place from a map', has: { phone: ['place'] }, odd: ' 1,1 ' },
  {
    what: 'a choice that shows',
    has: {
      app: ['selectoptions', REGIONS],
      edition: ['selectoptions', `mode:'button',${REGIONS}`],
      alternate: ['selectoptions', REGIONS],
      desktop: ['combogrid', "remoteName:'sBasic.Region',idField:'RegionID',textField:'RegionDescription'"],
      phone: ['radiobuttons', AREAS, 'fieldset', '<legend>Unit</legend>'],
    },
    odd: '03',
    chosen: '901',
  },
  { what: 'a number to call', has: { app: ['call'], edition: ['call'], phone: ['call'] }, odd: ' 1-2', typed: ['3', '3'] },
  { what: 'somebody from the phone', has: { phone: ['contacts'] }, odd: 'A: 1' },
  { what: 'a code that is read', has: { app: ['scan'], edition: ['scan'], phone: ['scan'] }, odd: ' 1', typed: ['3', '3'] },
  {
    what: 'a text in parts',
    has: { app: ['multiinput', "count:3,separator:'-'"], edition: ['multiinput', 'count:3'] },
    odd: 'a-b-c-d,,',
    typed: ['new', 'new(--)?'],
  },
  {
    what: 'a signature',
    has: { app: ['signature'], edition: PAD, phone: PAD },
    odd: 'gone',
    async clears(user) {
      // The last sign of the field brings up the drawing area. The test then goes on with a blank
      // canvas, which must not pass for a signature.
      await press(() => user.part.find('button, a').get(-1));
      await until(() => user.part.find('canvas').length);
    },
  },
];

/** Runs the tables over fields of one family. */
export function runEntries(format: Format): void {
  // One user serves all the tests of a family; the data and the page are made anew by each
  // `opens`.
  const user = new FieldUser(format);

  describe('fields', () => {
    beforeEach(() => {
      // What a failed test has left waiting must not be released into the next one.
      waiting = [];
      // A real alert would halt the page and the test with it.
      vi.spyOn(window, 'alert').mockReturnValue();
      vi.spyOn(port.dialogs, 'alert').mockResolvedValue();
    });
    afterEach(() => {
      vi.restoreAllMocks();
    });

    describe.each(here(format, LATE))('$what', ({ control, enters, stored, without, oneByOne, covers }) => {
      // Where the page is covered during the wait, OK cannot be pressed early, so the tests below
      // let the answer come first.
      const isCovered = covers?.includes(format.name);
      it('is stored, whoever presses OK before it is there', async () => {
        await user.opens(control);
        await enters(user, 'b', { isLate: true });
        if (isCovered) await comes();
        // OK is pressed while the answer is still out. The form has to remember that, wait, and
        // then save once, with the late value in it.
        await user.pressesTwice('submit');
        await comes();
        await until(() => !user.isEditing);
        expect([await user.stored(), await user.saves]).toEqual([expect.stringMatching(stored.b), 1]);
      });

      it(`${without ? 'keeps nobody from saving' : 'keeps the form open'} when it does not come`, async () => {
        await user.opens(control);
        await enters(user, 'b', { isLate: true, isRefused: true });
        if (!isCovered) await user.pressesTwice('submit');
        await comes();
        await user.waits();
        await user.dismisses();
        // In this order: is the form still open, how many updates were sent, what is stored. A
        // missing place gives [false, 1, 'old p'], anything else [true, 0, 'old p'].
        expect([user.isEditing, await user.saves, await user.stored()]).toEqual(without ? [false, 1, without] : [true, 0, 'old p']);
      });

      // Where the sign takes no second press before the first answer, "a" can never be the later
      // of the two, so just the case with "b" is left.
      it.each(oneByOne?.includes(format.name) ? (['b'] as const) : (['a', 'b'] as const))(
        'is the newest of two, when that of "%s" comes last',
        async (late) => {
          await user.opens(control);
          // "a" is entered first in both cases; `late` decides whose answer is held. With a late
          // "a", that of "b" is there first, and the older one must not write over it afterwards.
          for (const text of ['a', 'b'] as const) await enters(user, text, { isLate: text === late });
          if (isCovered) await comes();
          await user.pressesTwice('submit');
          // The newest value is already there, so the form has to close without waiting for the
          // outdated one. Only then is that one let through.
          if (late === 'a') await until(async () => !user.isEditing);
          await comes();
          await until(() => !user.isEditing);
          // Leaves time for a late "a" to cause a second save, which the count below would show.
          await user.waits();
          expect([await user.stored(), await user.saves]).toEqual([expect.stringMatching(stored.b), 1]);
        },
      );
    });

    it.each(here(format, HALF))('$what that is half entered is not stored, nor lost', async ({ control, half, whole, stored }) => {
      // The unit starts empty, so the field holds nothing but the half entry.
      await user.opens(control, { unit: null });
      await user.fills({ Unit: half });
      await user.presses('submit');
      expect([user.isEditing, await user.saves]).toEqual([true, 0]);
      // Some families say in a message what is wrong, and that has to be gone before the entry can
      // be completed.
      await user.dismisses();
      await user.fills({ Unit: whole });
      await user.presses('submit');
      await until(() => !user.isEditing);
      expect(await user.stored()).toBe(`${stored} p`);
    });

    describe.each(here(format, DIALOGS))('choices in a dialog', ({ control }) => {
      it.each([
        ['are there', undefined],
        ['are late', { match: 'Region', hold: true }],
        ['have failed', { match: 'Region', times: 9, title: 'Busy' }],
      ])('leave the value as it is when somebody confirms them untouched, and they %s', async (_, order) => {
        await user.opens(control, { unit: '3,gone,1', order });
        await user.dismisses();
        await user.opensField();
        // The form may have a button that reads OK as well; leaving out what is inside `#df` keeps
        // the dialog's own.
        const ok = (): JQuery =>
          $('button:visible')
            .filter((_at, { textContent }) => textContent?.trim() === 'OK')
            .not('#df *');
        await until(() => ok().length);
        // All three values must be ticked, "gone" among them, though it is no region's number.
        // Otherwise confirming would drop it.
        if (!order) await until(() => $('[type=checkbox]:checked').length === 3);
        await press(() => ok().get(-1));
        // Choices that were held arrive after the dialog has been confirmed, and must not change
        // the value then either.
        await comes();
        // The name is changed so that there is something to save; the unit has to come through
        // this save unharmed.
        await user.fills({ ProductName: 'seen' });
        await user.presses('submit');
        await until(() => !user.isEditing);
        expect(await user.stored()).toBe('3,gone,1 seen');
      });
    });

    it.each(here(format, SEARCHED))('a search in a look-up offers only the rows that $what allows', async ({ control }) => {
      await user.opens(control);
      await user.opensField();
      const rows = (): JQuery => $('.lookup-dialog tbody tr');
      await until(() => rows().text().includes('r901'));
      const { length } = rows();
      await enter(() => $('.lookup-search input').get(0), 'r90');
      await press(() => $('.lookup-search button').get(0));
      // Fewer rows than before tell that the answer to the search is there and the first list is
      // gone.
      await until(() => rows().length < length);
      // The pattern wants r901 with no r902 behind it on the line.
      expect(rows().text()).toMatch(/r901(?!.*r902)/);
    });

    it.each(here(format, OPENING))('$what is not picked by the double press that opens the choice', async ({ control, piece }) => {
      await user.opens(control, { unit: null });
      // The first half of a double press, which opens the choice.
      user.clicks(user.part.find('button, a').get(0) as HTMLElement);
      const pieces = (): JQuery => $(piece).filter(':visible');
      await until(() => pieces().length);
      const [first] = pieces().get();
      // Whatever a pick could change: how many pieces are in sight, the text in the field, the
      // tick on the piece, and the entries marked as selected.
      const state = (): unknown[] => [pieces().length, user.shownUnit, $(first).is(':checked'), $('[aria-selected=true]').length];
      const before = state();
      // The second half falls on a piece that has just appeared under the mouse. A normal press on
      // the same piece follows, to prove that it can be picked at all.
      user.clicks(first, 2);
      expect(state()).toEqual(before);
      user.clicks(first);
      // Compared as texts, since two arrays are never equal by themselves.
      await until(() => `${state()}` !== `${before}`);
    });

    // At a desk a list is narrowed by the records that it is given, and the field shows the value's own text.
    const lists = format.name === 'desktop' ? [] : here(format, ALL).filter(({ control }) => control.join().includes('egion'));
    it.each(lists.filter(({ chosen }) => chosen))(
      '$what that a page script narrows keeps its value in sight, until its user changes it',
      async ({ control }) => {
        await user.opens(control, { unit: '901' });
        const entries = (): string => user.part.find('option, label').text();
        // The full list has 901 before 902.
        await until(() => /r901.*r902/.test(entries()));
        user.narrows(control, 'RegionID > 901');
        // The narrowed list holds 902 alone, and the field's own value 901 is kept behind it. The
        // turned order thus shows both that the list has changed and that the value is still in
        // sight.
        await until(() => /r902.*r901/.test(entries()));
        await user.chooses('902');
        await user.presses('submit');
        await until(() => !user.isEditing);
        // Fields for several values add the new one to the old, which gives "902,901"; the others
        // replace it.
        expect(await user.stored()).toBe(`${control.join().includes('multiple') || control[0] === 'checkboxes' ? '902,901' : '902'} p`);
      },
    );

    // Phone pages name the operator elsewhere, and at a desk a date is always a whole one.
    const searches = [
      ["operator:'='", '28.3.2027', false],
      ["operator:'='", '2027-03-28', true],
      ["operator:'%'", '2027-03', true],
    ] as const;
    describe.each(format.name === 'phone' ? [] : here(format, HALF.slice(0, 1)))('a search', ({ control }) => {
      // At the desktop just the first two searches run, which leaves out the one by a part of a
      // date.
      it.each(searches.slice(0, format.name === 'desktop' ? 2 : 3))('by a date with {%s} takes "%s": %s', async (label, typed, isTaken) => {
        // Two products are left, and the second has the date. The list therefore shows two rows
        // before a search and one after a search that finds it.
        await user.begins('delete from Products where ProductID > 2', "update Products set Unit = '2027-03-28' where ProductID = 2");
        const options = "remoteName:'sBasic.Products',queryObj:'dq',queryMode:'dialog'";
        const fields = [['Unit', label, control]] as const;
        user.shows(format.grid('dg', options, ["field:'ProductID'"], [['Query', 'openQuery']]) + format.form('dq', '', fields), control[0]);
        await user.waits();
        await user.tool('Query');
        await user.fills({ Unit: typed }, 'dq');
        await user.presses('query', 'dq');
        // A date that is taken closes the dialog and leaves one row. One that is not, such as
        // "28.3.2027", keeps the dialog open and the list as it was.
        await vi.waitFor(() => expect([user.isOpen('dq'), $('#dg > tbody > tr').length]).toEqual(isTaken ? [false, 1] : [true, 2]));
      });
    });

    it.each(here(format, ALL).filter(({ typed }) => typed))(
      '$what that is typed straight before OK is stored',
      async ({ control, typed }) => {
        const [text, stored] = typed as [string, string];
        await user.opens(control);
        await user.types(text);
        await user.pressesTwice('submit');
        await until(() => !user.isEditing);
        // The name is cut off first, so that the pattern speaks of the unit alone: "2027-03(-01)?"
        // accepts a month with or without its day.
        expect([(await user.stored()).replace(/ p$/, ''), await user.saves]).toEqual([expect.stringMatching(`^${stored}$`), 1]);
      },
    );

    it.each(here(format, ALL).filter(({ chosen }) => chosen))(
      '$what that is chosen straight before OK is stored',
      async ({ control, chosen = '' }) => {
        await user.opens(control, { unit: null });
        await user.chooses(chosen);
        await user.pressesTwice('submit');
        await until(() => !user.isEditing);
        // Starting from an empty unit, the chosen value cannot have been there before.
        expect([await user.stored(), await user.saves]).toEqual([expect.stringContaining(chosen), 1]);
      },
    );

    it.each(here(format, ALL))('$what that nobody touches is stored as it was', async ({ control, odd }) => {
      await user.opens(control, { unit: odd });
      // Just the name is changed. The form sends or spares the unit as it likes, as long as the
      // odd value is stored to the letter afterwards.
      await user.fills({ ProductName: 'seen' });
      await user.presses('submit');
      await until(() => !user.isEditing);
      expect(await user.stored()).toBe(`${odd} seen`);
    });

    it.each(here(format, ALL))('$what that is only looked at takes nothing', async ({ control, odd }) => {
      // Everything outside the page that a sign could set off. The replacements answer at once, so
      // a press that does get through is counted instead of opening a device or a file chooser.
      const asked = [
        vi.spyOn(port.camera, 'take').mockResolvedValue({ address: '', name: '', content: new Blob() }),
        vi.spyOn(port.scanner, 'scan').mockResolvedValue({ text: 'new', cancelled: false }),
        vi.spyOn(port.position, 'current').mockResolvedValue({ lat: 1, lng: 1 }),
        vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue(),
      ];
      await user.opens(control, { unit: odd, isSeen: true });
      const dialogs = (): number => $('.modal:visible, dialog[open], .ui-popup-active').length;
      // The form may itself be one of these dialogs, so the number is compared with the one before
      // and not with zero.
      const before = dialogs();
      // Each sign of the field is tried, whether or not it looks as if it could be pressed.
      for (const sign of user.part.find('button, a').get()) attempt(sign);
      await user.waits();
      // No input may be left that takes text or a choice. One that is marked read-only for
      // assistive technology alone counts as closed too.
      expect([
        user.part.find('input, select, textarea').filter(':visible:enabled:not([readonly], [aria-readonly])').length,
        dialogs(),
      ]).toEqual([0, before]);
      for (const service of asked) expect(service).not.toHaveBeenCalled();
    });

    it.each(here(format, ALL).filter(({ shows }) => !shows))('$what that is required must be entered', async ({ control, clears }) => {
      await user.opens(control, { unit: null, label: 'required:true' });
      await user.fills({ ProductName: 'seen' });
      // Just the signature has this step; for the other kinds an empty unit is enough.
      await clears?.(user);
      await user.presses('submit');
      await user.waits();
      // The form stays open and nothing was sent, though the name had changed and would have been
      // worth saving.
      expect([user.isEditing, await user.saves]).toEqual([true, 0]);
    });
  });
}
