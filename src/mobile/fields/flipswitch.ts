// A switch: a list of two, off and on, which the kit shows as one. Its value is that of the list.
import { kit } from '../control/kit';
import { createControl } from '../control/registry';

const control = createControl('flipswitch', {
  marker: 'tarn-flipswitch',
  methods: {
    setValue(set, value?: unknown) {
      for (const list of set.get() as HTMLElement[] as HTMLSelectElement[]) {
        list.selectedIndex = list.options[1]?.value === `${value}` ? 1 : 0;
        kit().refresh(list);
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    flipswitch: typeof control;
  }
}
