import { readCodingAddress } from '@velmora/core/coding/coding-address';
import { Navigate, useLocation } from 'react-router';
import { CodingStart } from './coding-start';

/** The app's entry. All its pages draw the same element, so a move between them does not start the chat again. */
export default function CodingApp() {
  const address = readCodingAddress(useLocation().pathname);
  return address.kind === 'redirect' ? <Navigate replace to={address.to} /> : <CodingStart />;
}
