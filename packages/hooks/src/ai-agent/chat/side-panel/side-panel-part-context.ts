import { createContext, type ReactNode } from 'react';

/** What a part of the Side Panel gets from the panel. */
export interface SidePanelPartPlace {
  /** The handle for dragging the part. The part shows it at the end of its title row. */
  grip: ReactNode;
  /** Whether the part is collapsed. It is still mounted then, but should stop updating. */
  folded: boolean;
  setFolded(folded: boolean): void;
}

/** Null for a section that is shown outside the Side Panel. */
export const SidePanelPartContext = createContext<SidePanelPartPlace | null>(null);
