import { createContext } from 'react';

/** Whether the site does not have the workflow as it is on the canvas. */
export const UnsavedGraphContext = createContext(false);
