// The tab with the script of the page. What is wrong with its syntax is listed below it; nothing is run.
import $ from 'jquery';
import { text } from '../../data/texts';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/layout';
import { codeText, type Fault, type OwnedCodeText } from '../support/codeText';
import { page } from '../support/page';
import { caption, ownWords } from '../support/words';

/** The place in the text where a line begins. */
const startOf = (script: string, line: number): number =>
  script
    .split('\n')
    .slice(0, line - 1)
    .reduce((length, { length: more }) => length + more + 1, 0);

/**
 * Replaces the former list with one button for each fault, or with a status line when there is
 * none.
 */
function showFaults(output: JQuery, editor: OwnedCodeText, faults: readonly Fault[]): void {
  const lines = faults.map(({ line, message }) =>
    $('<button type="button" class="script-fault"></button>')
      .text(`${line}: ${message}`)
      .on('click', () => editor.goTo(startOf(editor.getValue(), line))),
  );
  output.empty().append(lines.length ? lines : $('<p class="script-fine" role="status"></p>').text(ownWords('No errors found.')));
}

/** Fills the tab; `changed` runs whenever the user has changed the script. */
export function showScript(place: JQuery, changed: () => void): OwnedCodeText {
  // Begins collapsed, and opens when a validation has its answer.
  const output = $('<div></div>').attr('data-options', "region:'south',height:180,split:true,collapsible:true,collapsed:true");
  const area = $('<textarea wrap="off"></textarea>').attr('aria-label', caption('script'));
  const button = $('<button type="button"></button>');
  const bar = $('<div class="datagrid-toolbar" role="toolbar"></div>').append(button);
  const center = $(`<div data-options="region:'center',border:false"></div>`).append(
    $('<div class="script-place"></div>').append(bar, area),
  );
  const layout = $('<div></div>').append(output, center).appendTo(place);
  // Loading puts its text in with `fill`, which does not run `onChange`, so a document just read
  // does not count as changed.
  const editor = codeText(area, { language: 'script', onChange: changed });
  start('layout', layout, { fit: true });
  call('panel', output, 'setTitle', caption('output'));
  // The second handler hears only a failure of `faults` itself, not an error thrown while the list
  // is shown. After such a failure the former list stays as it was.
  const validate = (): Promise<void> =>
    editor.faults().then(
      (faults) => {
        // Expanded each time, as the user may have collapsed it since the last validation.
        call('layout', layout, 'expand', 'south');
        showFaults(output, editor, faults);
      },
      () => page.showError({ responseText: text('LostInternetConnection') }),
    );
  start('linkbutton', button, { iconCls: 'icon-build', text: caption('validate'), plain: true, onclick: () => void validate() });
  // The caller keeps the editor to fill it, to read it for saving, and to refresh it when its tab
  // is shown.
  return editor;
}
