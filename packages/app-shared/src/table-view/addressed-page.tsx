import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';

interface AddressedPageProps {
  page: TableViewKind;
  children: ReactNode;
}

/** Draws a page of views at its own addresses. One that the page does not know is sent on to one that it knows. */
export function AddressedPage({ page, children }: AddressedPageProps) {
  const { pathname, search, hash } = useLocation();
  const path = readPagePath(page, pathname);
  if (path.kind === 'none') return null;
  return (
    <>
      {path.kind === 'redirect' && <Navigate replace to={{ pathname: path.to, search, hash }} />}
      {/* Also drawn during a redirect: the visit would begin anew if this were unmounted. */}
      {children}
    </>
  );
}
