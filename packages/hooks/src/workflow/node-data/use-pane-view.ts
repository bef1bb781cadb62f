import { isPaneView, type PaneView } from '@velmora/core/workflow/node-data/pane-views';
import { usePersistedJson } from '../../shared/use-persisted-json';

const FIRST_VIEWS = { input: 'schema', output: 'table' } as const;

/** The view that was last chosen in a data pane, which the device remembers. */
export const usePaneView = (pane: keyof typeof FIRST_VIEWS): [PaneView, (view: PaneView) => void] =>
  usePersistedJson(`workflow:${pane}PaneView`, (stored) => (isPaneView(stored) ? stored : FIRST_VIEWS[pane]));
