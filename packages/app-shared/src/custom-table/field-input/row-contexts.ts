import { createContext } from 'react';

/** The id of the row whose fields are shown. Null for a row that is not saved yet. */
export const FieldRowIdContext = createContext<string | null>(null);

/** The time zone in which times are shown and picked. Undefined for that of the device. */
export const FieldZoneContext = createContext<string | undefined>(undefined);

/** Opens a linked row by its id. Null if linked rows cannot be opened here. */
export const LinkedRowOpenerContext = createContext<((rowId: string) => void) | null>(null);
