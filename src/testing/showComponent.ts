// For tests: a component of a chart, loaded and on screen.
import { onTestFinished } from 'vitest';
import type { ComponentBase } from '../framework';

type Field<S extends string> = S extends keyof HTMLElementTagNameMap ? HTMLElementTagNameMap[S] : HTMLElement;

export async function show<C extends ComponentBase>(component: C) {
  document.body.append(component.render());
  onTestFinished(() => component.destroy());
  await component.whenReady();
  return Object.assign(component, {
    /** Its first element that a selector finds. */
    field<S extends string>(selector: S): Field<S> {
      const found = component.jqDom.querySelector<Field<S> & HTMLElement>(selector);
      if (!found) throw new Error(`No ${selector} in ${component.jqDom.outerHTML}`);
      return found;
    },
  });
}
