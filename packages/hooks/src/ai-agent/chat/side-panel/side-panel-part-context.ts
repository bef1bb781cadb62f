import { createContext, type ReactNode } from 'react';

/** What a part knows of its place among the Side Panel's parts. */
export interface SidePanelPartPlace {
  /** The handle by which the part is dragged. The part draws it at the end of its title row. */
  grip: ReactNode;
  /** A folded part stays mounted, so it reads this to pause work of its own. */
  folded: boolean;
  setFolded(folded: boolean): void;
}

/** Null for a section that is drawn outside the panel's parts. */
export const SidePanelPartContext = createContext<SidePanelPartPlace | null>(null);
