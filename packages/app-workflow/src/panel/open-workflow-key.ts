import { createContext, useContext } from 'react';

/** The id of the open workflow, which the window of a node hands to its fields. Null asks the site nothing. */
export const OpenWorkflowKeyContext = createContext<string | null>(null);

export const useOpenWorkflowKey = (): string | null => useContext(OpenWorkflowKeyContext);
