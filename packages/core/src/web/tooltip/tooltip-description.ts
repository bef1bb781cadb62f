import {
  addDescription,
  DISABLED_CONTROLS,
  FOLLOWED_ATTRIBUTES,
  isDescribedBy,
  isNamedBy,
  removeDescription,
} from './described-by';
import { takesName } from './tooltip-name';

let lastDescription = 0;

/**
 * Makes the text of a tooltip available to screen readers. They read the description of a control, but not that of an
 * element around it, so the disabled controls inside get it too.
 */
export function describeByTooltip(element: Element) {
  const page = element.ownerDocument;
  let holder: HTMLElement | undefined;
  let described: Element[] = [];
  const watch = new MutationObserver(describe);

  function describe(): void {
    if (!holder) return;
    const { id, textContent: words } = holder;
    const now = [element, ...element.querySelectorAll(DISABLED_CONTROLS)].filter(
      (each) =>
        !isDescribedBy(each, words, id) &&
        ((each === element && !takesName(each)) || !isNamedBy(each, words)),
    );
    for (const each of described) if (!now.includes(each)) removeDescription(each, id);
    for (const each of now) addDescription(each, id);
    described = now;
  }

  function remove(): void {
    watch.disconnect();
    if (!holder) return;
    for (const each of described) removeDescription(each, holder.id);
    described = [];
    holder.remove();
    holder = undefined;
  }

  return {
    /** Describes the element and each disabled control in it with this text. An empty text removes the description. */
    setText(words: string): void {
      if (words === '') return remove();
      if (!holder) {
        holder = page.createElement('span');
        holder.hidden = true;
        holder.id = `tooltip-description-${++lastDescription}`;
        page.body.append(holder);
        watch.observe(element, {
          subtree: true,
          childList: true,
          characterData: true,
          attributeFilter: [...FOLLOWED_ATTRIBUTES],
        });
      }
      holder.textContent = words;
      describe();
    },
    remove,
  };
}
