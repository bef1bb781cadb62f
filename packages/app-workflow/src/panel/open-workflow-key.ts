import { createContext, useContext } from 'react';

/**
 * The id of the open workflow, provided by the window of a node. While it is null, the fields request nothing from the
 * site.
 */
export const OpenWorkflowKeyContext = createContext<string | null>(null);

export const useOpenWorkflowKey = (): string | null => useContext(OpenWorkflowKeyContext);
