import { createContext, useContext } from 'react';

export const AppLeavingContext = createContext(false);

/** True only under an app that is on its way out: the address already belongs to the next one. */
export const useAppLeaving = (): boolean => useContext(AppLeavingContext);
