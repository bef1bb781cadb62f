import { createContext, useContext } from 'react';

export const AppLeavingContext = createContext(false);

/** True inside an app that the person is leaving. The address then already belongs to the next app. */
export const useAppLeaving = (): boolean => useContext(AppLeavingContext);
