import { useEffect } from 'react';

/** Names the page after an app. Without an app the title is left to whoever else sets it. */
export function usePageTitle(appName: string | undefined, programName: string): void {
  useEffect(() => {
    if (appName !== undefined) document.title = `${appName} - ${programName}`;
  }, [appName, programName]);
}
