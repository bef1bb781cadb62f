import { readDocumentAddress } from '@velmora/core/document/page-address';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { DocumentStart } from './document-start';

/** The root component of the app. It redirects addresses in other formats. */
export default function DocumentApp() {
  const { pathname, search, hash } = useLocation();
  const address = readDocumentAddress(pathname);

  // During a redirect the screen stays mounted, because the app would otherwise start again.
  const [wasDrawn, setWasDrawn] = useState(false);
  const isDrawn = address.kind === 'redirect' ? wasDrawn : address.kind === 'page';
  if (isDrawn !== wasDrawn) setWasDrawn(isDrawn);

  return (
    <>
      {address.kind === 'redirect' && <Navigate replace to={{ pathname: address.to, search, hash }} />}
      {isDrawn && <DocumentStart />}
    </>
  );
}
