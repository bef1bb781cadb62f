import { createContext, useContext } from 'react';

/**
 * The id of the open workflow, which the window of a node hands to its fields. While it is null, the fields ask the
 * site for nothing.
 */
export const OpenWorkflowKeyContext = createContext<string | null>(null);

export const useOpenWorkflowKey = (): string | null => useContext(OpenWorkflowKeyContext);
