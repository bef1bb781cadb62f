import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';

interface AddressedPageProps {
  page: TableViewKind;
  children: ReactNode;
}

/** Shows a page of views at its own addresses. An unknown address is redirected to a known one. */
export function AddressedPage({ page, children }: AddressedPageProps) {
  const { pathname, search, hash } = useLocation();
  const path = readPagePath(page, pathname);
  if (path.kind === 'none') return null;
  return (
    <>
      {path.kind === 'redirect' && <Navigate replace to={{ pathname: path.to, search, hash }} />}
      {/* This also stays mounted during a redirect, because the page's stores would otherwise be created again. */}
      {children}
    </>
  );
}
