import { readCodingAddress } from '@velmora/core/coding/coding-address';
import { Navigate, useLocation } from 'react-router';
import { CodingStart } from './coding-start';

/**
 * The root component of the app. All its pages render the same element, so that moving between them does not start the
 * chat again.
 */
export default function CodingApp() {
  const address = readCodingAddress(useLocation().pathname);
  return address.kind === 'redirect' ? <Navigate replace to={address.to} /> : <CodingStart />;
}
