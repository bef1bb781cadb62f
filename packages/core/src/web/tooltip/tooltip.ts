import { createFloatingTip, type FloatingTip, type ShownTip, type TipSettings } from './floating-tip';
import { lastAct } from '../press/at-press';
import { describeByTooltip } from './tooltip-description';
import { hasOwnWords, takesName } from './tooltip-name';

/** The content of a tooltip: a text, several lines that are shown as a list, or settings with the text as `content`. */
export type TooltipValue = string | number | readonly string[] | TipSettings | null | undefined;

export interface AttachedTooltip {
  update(next: TooltipValue): void;
  /** Removes the tooltip and restores the element's original title, name and description. */
  destroy(): void;
}

export const TOOLTIP_DEFAULTS: TipSettings = {
  delay: [150, 0],
  strategy: 'fixed',
  onShow: refuseFocusFromClick,
};

/**
 * Does not open a tooltip if the focus was caused by a click. This happens, for example, when a dialog is closed with
 * its × and returns the focus to the button that opened it.
 */
export function refuseFocusFromClick({ reference }: ShownTip): false | void {
  const page = reference.ownerDocument;
  if (reference.contains(page.activeElement) && !reference.matches(':hover') && !lastAct().isKey) {
    return false;
  }
}

/** Adds a tooltip to an element. It replaces the browser's own tooltip for `title`. */
export function attachTooltip(element: Element, value?: TooltipValue): AttachedTooltip {
  const description = describeByTooltip(element);
  let tip: FloatingTip | undefined;
  let label = '';
  let writtenName: string | undefined;
  let droppedTitle: string | undefined;
  // A button may show an icon instead of its text while it is working.
  const watch = new MutationObserver(updateNameAndDescription);
  update(value);

  function update(next: TooltipValue): void {
    const options = optionsOf(next);
    label = labelOf(next, options);
    if (options.content) {
      dropTitle();
      if (!tip) watchWords();
      updateNameAndDescription();
      if (tip) tip.set(options);
      else tip = createFloatingTip(element, options);
    } else if (tip) removeTip();
  }

  function removeTip(): void {
    tip?.destroy();
    tip = undefined;
    watch.disconnect();
    unname();
    description.remove();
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

  function updateNameAndDescription(): void {
    const name = element.getAttribute('aria-label');
    const mayName = takesName(element) && (!name || name === writtenName) && !hasOwnWords(element);
    if (!mayName) {
      unname();
      description.setText(label);
      return;
    }
    description.remove();
    if (label === '') return unname();
    if (name !== label) element.setAttribute('aria-label', label);
    writtenName = label;
  }

  /** If the name was changed by other code since, it is kept. */
  function unname(): void {
    if (writtenName !== undefined && element.getAttribute('aria-label') === writtenName) {
      element.removeAttribute('aria-label');
    }
    writtenName = undefined;
  }

  return {
    update,
    destroy() {
      removeTip();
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

/** The content as plain text, for screen readers. */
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
