import { dragTracks, readTrackShares, sameTrackShares, type TrackShares } from '../canvas/drag-tracks';
import { DATA_PANE_TITLES } from './pane-views';

/** The panes of the window of a node, from left to right. */
export type NodePane = 'input' | 'middle' | 'output';
export type PaneWidths = TrackShares<NodePane>;

export const PANE_LABELS: Record<NodePane, string> = { ...DATA_PANE_TITLES, middle: '節點' };

const PANES: readonly NodePane[] = ['input', 'middle', 'output'];

export const DEFAULT_PANE_WIDTHS: PaneWidths = { input: 3, middle: 4, output: 3 };

const NARROWEST_PX = 240;

/** A trigger has no input. */
export const shownPanes = (hasInput: boolean): readonly NodePane[] => (hasInput ? PANES : PANES.slice(1));

/** The columns of the grid that holds the panes. */
export const panesTemplate = (widths: PaneWidths, shown: readonly NodePane[]): string =>
  shown.map((pane) => `minmax(0, ${widths[pane]}fr)`).join(' ');

/** Returns `was` itself when the divider cannot move. */
export const dragPanes = (
  was: PaneWidths,
  shown: readonly NodePane[],
  dividerAt: number,
  byPx: number,
  rowPx: number,
): PaneWidths => dragTracks(was, shown, dividerAt, byPx, rowPx, NARROWEST_PX);

/** What the device remembered, or the first widths where that cannot be drawn. */
export const readPaneWidths = (stored: unknown): PaneWidths => readTrackShares(stored, DEFAULT_PANE_WIDTHS);

export const samePaneWidths: (one: PaneWidths, other: PaneWidths) => boolean = sameTrackShares;
