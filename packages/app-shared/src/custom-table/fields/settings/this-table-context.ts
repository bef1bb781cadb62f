import { createContext } from 'react';

/** The table whose fields are being edited. */
export interface ThisTableSource {
  /** Null for a table that is not saved yet. */
  id: string | null;
  /** Returns the current name, even if it is not saved yet. */
  readName: () => string;
}

/** Every dialog with the field editor must provide its table here. */
export const ThisTableContext = createContext<ThisTableSource>({ id: null, readName: () => '' });
