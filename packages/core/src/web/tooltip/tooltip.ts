import { createFloatingTip, type FloatingTip, type ShownTip, type TipSettings } from './floating-tip';
import { hearPresses, wasKeyPressedLast } from '../keyboard/key-pressed-last';
import { describeByTooltip } from './tooltip-description';
import { hasOwnWords, takesName } from './tooltip-name';

/** The words of a tooltip: one text, or lines drawn as a list; or whole settings with the words as `content`. */
export type TooltipValue = string | number | readonly string[] | TipSettings | null | undefined;

export interface AttachedTooltip {
  update(next: TooltipValue): void;
  /** Takes the tooltip away and gives back the element's own title, name and description. */
  destroy(): void;
}

export const TOOLTIP_DEFAULTS: TipSettings = {
  delay: [150, 0],
  strategy: 'fixed',
  onShow: refuseFocusNoKeyGave,
};

/**
 * Refuses a tooltip that only a focus asks for, when a pointer press caused that focus: the one that a dialog
 * hands back to its opening button after a click on its ×, for instance.
 */
export function refuseFocusNoKeyGave({ reference }: ShownTip): false | void {
  const page = reference.ownerDocument;
  if (reference.contains(page.activeElement) && !reference.matches(':hover') && !wasKeyPressedLast(page)) {
    return false;
  }
}

/** Puts a tooltip on one element, in place of the browser's own `title` tooltip. */
export function attachTooltip(element: Element, value?: TooltipValue): AttachedTooltip {
  const description = describeByTooltip(element);
  let tip: FloatingTip | undefined;
  let label = '';
  let writtenName: string | undefined;
  let droppedTitle: string | undefined;
  // A button may trade its words for an icon, and back, while it works.
  const watch = new MutationObserver(say);
  hearPresses(element.ownerDocument);
  update(value);

  function update(next: TooltipValue): void {
    const options = optionsOf(next);
    label = labelOf(next, options);
    if (options.content) {
      dropTitle();
      if (!tip) watchWords();
      say();
      if (tip) tip.set(options);
      else tip = createFloatingTip(element, options);
    } else if (tip) takeDown();
  }

  function takeDown(): void {
    tip?.destroy();
    tip = undefined;
    watch.disconnect();
    unname();
    description.takeBack();
  }

  function dropTitle(): void {
    const title = element.getAttribute('title');
    if (title === null) return;
    droppedTitle = title;
    element.removeAttribute('title');
  }

  function watchWords(): void {
    if (!takesName(element)) return;
    watch.observe(element, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ['aria-label', 'aria-labelledby', 'aria-hidden', 'alt'],
    });
  }

  function say(): void {
    const name = element.getAttribute('aria-label');
    const mayName = takesName(element) && (!name || name === writtenName) && !hasOwnWords(element);
    if (!mayName) {
      unname();
      description.say(label);
      return;
    }
    description.takeBack();
    if (label === '') return unname();
    if (name !== label) element.setAttribute('aria-label', label);
    writtenName = label;
  }

  /** A name that the element's author wrote since is the author's. */
  function unname(): void {
    if (writtenName !== undefined && element.getAttribute('aria-label') === writtenName) {
      element.removeAttribute('aria-label');
    }
    writtenName = undefined;
  }

  return {
    update,
    destroy() {
      takeDown();
      if (droppedTitle !== undefined && !element.hasAttribute('title')) {
        element.setAttribute('title', droppedTitle);
      }
      droppedTitle = undefined;
    },
  };
}

export function optionsOf(value: TooltipValue): TipSettings {
  if (value === null || value === undefined) return { ...TOOLTIP_DEFAULTS, content: '' };
  if (typeof value === 'string' || typeof value === 'number') {
    return { ...TOOLTIP_DEFAULTS, content: String(value) };
  }
  if (isLines(value)) return { ...TOOLTIP_DEFAULTS, content: value.length > 0 ? listOf(value) : '' };
  return { ...TOOLTIP_DEFAULTS, ...value };
}

/** The plain words of a value, for those who hear them. */
export function labelOf(value: TooltipValue, options: TipSettings): string {
  if (isLines(value)) return value.join('\n');
  return typeof options.content === 'string' ? options.content : '';
}

function isLines(value: TooltipValue): value is readonly string[] {
  return Array.isArray(value);
}

function listOf(lines: readonly string[]): Element {
  const list = document.createElement('ul');
  list.className = 'list-disc pl-4 text-left';
  for (const line of lines) {
    const item = document.createElement('li');
    item.textContent = line;
    list.append(item);
  }
  return list;
}
