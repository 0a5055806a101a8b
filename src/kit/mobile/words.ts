/** What the kit itself says; a family may put its user's language here. */
export const words = { close: 'Close', noRows: 'There are no rows.' };
