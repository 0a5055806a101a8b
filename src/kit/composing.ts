// Keys that choose and confirm the words of an input method, such as Chinese ones, are not meant for the page. Safari tells of the last one when
// its word is complete, like of any other key: only the code gives it away.

const BY_INPUT_METHOD = 229;

window.addEventListener(
  'keydown',
  (event) => {
    if (event.keyCode === BY_INPUT_METHOD && /^(Enter|Escape|Tab)$/.test(event.key)) event.stopImmediatePropagation();
  },
  true,
);
