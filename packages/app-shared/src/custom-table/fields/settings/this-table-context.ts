import { createContext } from 'react';

/** The table whose fields a box edits. */
export interface ThisTableSource {
  /** Null while the table is being made. */
  id: string | null;
  /** The name as the box holds it at this moment, typed or saved. */
  readName: () => string;
}

/** Every box that draws the field editor names its table here. */
export const ThisTableContext = createContext<ThisTableSource>({ id: null, readName: () => '' });
