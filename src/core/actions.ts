// Buttons whose markup names their action: the text is read when it is pressed, never run as script.
import { readAction } from '../data/options';
import { report } from '../kit/control/registry';

function act(event: MouseEvent): void {
  const button = (event.target as Element | null)?.closest?.('[data-action]');
  if (!button) return;
  try {
    readAction(button.getAttribute('data-action') ?? '')(button);
  } catch (error) {
    report('button', button, error);
  }
}

// While the event is on its way down, so that a control around the button can't swallow it.
document.addEventListener('click', act, true);
