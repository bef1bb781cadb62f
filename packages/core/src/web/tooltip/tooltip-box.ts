import { describeDisabledByTips } from './disabled-tip-descriptions';
import { createDelegatedTip, type TipSettings } from './floating-tip';
import { refuseFocusFromClick, TOOLTIP_DEFAULTS } from './tooltip';

/** The attribute with the text of an element's tooltip, within an element that has `attachTooltipBox`. */
export const TIP_ATTRIBUTE = 'data-tip';

/**
 * One tooltip for all elements within `element` that have `data-tip`. A table with hundreds of rows would otherwise
 * need thousands of tooltips.
 */
export function attachTooltipBox(element: Element, options: TipSettings = {}): { destroy(): void } {
  const tip = createDelegatedTip(element, `[${TIP_ATTRIBUTE}]`, {
    ...TOOLTIP_DEFAULTS,
    ...options,
    onShow(shown) {
      if (refuseFocusFromClick(shown) === false) return false;
      const words = shown.reference.getAttribute(TIP_ATTRIBUTE);
      if (!words) return false;
      shown.setContent(words);
      return options.onShow?.(shown);
    },
  });
  const descriptions = describeDisabledByTips(element, TIP_ATTRIBUTE);

  return {
    destroy() {
      tip.destroy();
      descriptions.stop();
    },
  };
}
