import { useEffect, useState } from 'react';
import { createPageNotice } from './page-notice';

/** Both members keep their identity for the page's life. */
export function usePageNotify() {
  const [notice] = useState(() => createPageNotice());
  useEffect(() => notice.getState().dispose, [notice]);
  return { notice, notify: notice.getState().flash };
}
