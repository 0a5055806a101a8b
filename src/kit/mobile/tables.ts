// Tables whose rows become cards on narrow screens.

/** Each cell knows the title of its column, which a card shows beside the value. */
export function showTitles({ tHead, tBodies }: HTMLTableElement): void {
  const heads = [...(tHead?.rows[0]?.cells ?? [])];
  const titles = heads.map(({ textContent }) => textContent?.trim() ?? '');
  const commands = heads.findIndex((head) => head.matches('.commandheader'));
  for (const row of [...tBodies].flatMap((body) => [...body.rows])) {
    [...row.cells].forEach((cell, at) => {
      cell.dataset.title = titles[at] ?? '';
      cell.classList.toggle('ui-commands', at === commands);
    });
  }
}
