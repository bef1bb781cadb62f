import { describeDisabledByTips } from './disabled-tip-descriptions';
import { createDelegatedTip, type TipSettings } from './floating-tip';
import { hearPresses } from '../keyboard/key-pressed-last';
import { refuseFocusNoKeyGave, TOOLTIP_DEFAULTS } from './tooltip';

/** With this attribute an element inside a tooltip box says its words. */
export const TIP_ATTRIBUTE = 'data-tip';

/**
 * One tooltip for every child of a box that has `data-tip`. A table of some hundred rows would otherwise build
 * thousands, each with its floating box.
 */
export function attachTooltipBox(element: Element, options: TipSettings = {}): { destroy(): void } {
  const tip = createDelegatedTip(element, `[${TIP_ATTRIBUTE}]`, {
    ...TOOLTIP_DEFAULTS,
    ...options,
    onShow(shown) {
      if (refuseFocusNoKeyGave(shown) === false) return false;
      const words = shown.reference.getAttribute(TIP_ATTRIBUTE);
      if (!words) return false;
      shown.setContent(words);
      return options.onShow?.(shown);
    },
  });
  const descriptions = describeDisabledByTips(element, TIP_ATTRIBUTE);
  hearPresses(element.ownerDocument);

  return {
    destroy() {
      tip.destroy();
      descriptions.stop();
    },
  };
}
