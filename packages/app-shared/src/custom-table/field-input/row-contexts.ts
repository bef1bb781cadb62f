import { createContext } from 'react';

/** The row whose fields are drawn. Null for a row that the site does not hold yet. */
export const FieldRowIdContext = createContext<string | null>(null);

/** Opens a linked row by its id. Null where the chips of linked rows are only read. */
export const LinkedRowOpenerContext = createContext<((rowId: string) => void) | null>(null);
