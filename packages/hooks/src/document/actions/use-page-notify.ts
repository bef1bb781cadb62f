import { useEffect, useState } from 'react';
import { createPageNotice } from './page-notice';

/** The returned store and function stay the same while the page is mounted. */
export function usePageNotify() {
  const [notice] = useState(() => createPageNotice());
  useEffect(() => notice.getState().dispose, [notice]);
  return { notice, notify: notice.getState().flash };
}
