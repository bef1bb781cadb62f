import type { Bounds } from '../desktop-shell/desktop-shell';

/**
 * Moves bounds as little as necessary, so that they lie inside an area. Bounds that are too large are put at its left
 * or top edge.
 */
export function keptInside(bounds: Bounds, area: Bounds): Bounds {
  return {
    ...bounds,
    x: Math.max(area.x, Math.min(bounds.x, area.x + area.width - bounds.width)),
    y: Math.max(area.y, Math.min(bounds.y, area.y + area.height - bounds.height)),
  };
}
