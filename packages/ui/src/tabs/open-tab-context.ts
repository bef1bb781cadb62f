import { createContext } from 'react';

/** The tab that is open, for its panels: the kit alone would leave an empty one in the page for each of the rest. */
export const OpenTabContext = createContext<string | null>(null);
