import { useEffect } from 'react';

/** Sets the page's title to the name of an app. Without an app, the title is not changed. */
export function usePageTitle(appName: string | undefined, programName: string): void {
  useEffect(() => {
    if (appName !== undefined) document.title = `${appName} - ${programName}`;
  }, [appName, programName]);
}
