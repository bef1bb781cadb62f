import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import { createContext, useContext } from 'react';

export const EnvironmentActionsContext = createContext<EnvironmentActions | null>(null);

/** The actions of the open conversation's Environment, or null where this client cannot reach its folder. */
export const useEnvironmentActions = () => useContext(EnvironmentActionsContext);
