import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import { createContext, useContext } from 'react';

export const EnvironmentActionsContext = createContext<EnvironmentActions | null>(null);

/** The actions for the Environment of the open conversation. Null if this client cannot access its folder. */
export const useEnvironmentActions = () => useContext(EnvironmentActionsContext);
