import { cn } from '@velmora/core/look/cn';
import type { TipSettings } from '@velmora/core/web/tooltip/floating-tip';

/** Shown without a delay, because in the narrow rail the tooltips replace the labels of the rows. */
export const RAIL_TOOLTIP: TipSettings = {
  placement: 'right',
  trigger: 'mouseenter focus',
  delay: 0,
  duration: 0,
};

/**
 * Rows are as wide as the rail, so that a click cannot miss them; only their background keeps a distance from the
 * edges. The icon does not move while the rail changes its width, and the narrow rail clips the label.
 */
export const RAIL_ROW_CLASS =
  'flex h-10 w-full shrink-0 cursor-pointer items-center gap-3 overflow-clip rounded-[10px/6px] border-x-4 border-transparent bg-clip-padding px-3 text-left text-sm transition-colors focus-visible:-outline-offset-2';
export const RAIL_ROW_IDLE_CLASS = 'text-muted hover:bg-surface-hover hover:text-ink';
export const RAIL_ICON_CLASS = 'shrink-0 text-base';

/**
 * For what only the expanded rail shows. If it were only transparent, a search in the page would still find the text.
 */
export const fadeWith = (expanded: boolean): string =>
  cn('transition-[opacity,visibility] duration-150', !expanded && 'pointer-events-none invisible opacity-0');

export const railLabelClass = (expanded: boolean): string =>
  cn('shrink-0 whitespace-nowrap', fadeWith(expanded));
