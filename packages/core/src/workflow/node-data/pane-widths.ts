import type { TrackShares } from '../canvas/drag-tracks';
import { DATA_PANE_TITLES } from './pane-views';

/** The panes in the dialog of a node, from left to right. */
export type NodePane = 'input' | 'middle' | 'output';
export type PaneWidths = TrackShares<NodePane>;

export const PANE_LABELS: Record<NodePane, string> = { ...DATA_PANE_TITLES, middle: '節點' };

const PANES: readonly NodePane[] = ['input', 'middle', 'output'];

export const DEFAULT_PANE_WIDTHS: PaneWidths = { input: 3, middle: 4, output: 3 };

export const NARROWEST_PANE_PX = 240;

/** A trigger has no input pane. */
export const shownPanes = (hasInput: boolean): readonly NodePane[] => (hasInput ? PANES : PANES.slice(1));

/** The value of `grid-template-columns` for the panes. */
export const panesTemplate = (widths: PaneWidths, shown: readonly NodePane[]): string =>
  shown.map((pane) => `minmax(0, ${widths[pane]}fr)`).join(' ');
