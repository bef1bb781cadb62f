import { createContext, useContext } from 'react';
import type { ShellServices } from './services';

/** The client must provide it around everything that it draws for the shell. */
export const ShellServicesContext = createContext<ShellServices | null>(null);

export function useShellServices(): ShellServices {
  const services = useContext(ShellServicesContext);
  if (!services) throw new Error('The Workspace Shell needs its services provided.');
  return services;
}
