import { readDocumentAddress } from '@velmora/core/document/page-address';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { DocumentStart } from './document-start';

/** The app's entry. It sends an address that is not in the app's own form on to the one that it stands for. */
export default function DocumentApp() {
  const { pathname, search, hash } = useLocation();
  const address = readDocumentAddress(pathname);

  // A redirect keeps what is on screen. Otherwise it would start the app anew.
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
