import { SignInEnded } from './http-client';
import { AssetUploadRefusal } from './request-failures';

/**
 * Logs an error of the program. These are none:
 * - A request that was refused because the sign-in has ended. The Login Screen follows, and tells the person.
 * - A message that was not sent because its file was refused. The person is told, and the upload has logged its failure.
 */
export function logError(...given: unknown[]): void {
  const isExpected = (each: unknown) => each instanceof SignInEnded || each instanceof AssetUploadRefusal;
  if (!given.some(isExpected)) console.error(...given);
}
