import { SignInEnded } from './http-client';
import { AssetUploadRefusal, OfflineError, ReadGivenUp } from './request-failures';

/**
 * Logs an error of the program. These are none:
 * - A request that was not sent because the device was offline, or a read that was given up when it went offline. The page says
 *   so, and repeats the reads and most saves.
 * - A request that was refused because the sign-in has ended. The Login Screen follows, and tells the person.
 * - A message that was not sent because its file was refused. The person is told, and the upload has logged its failure.
 */
export function logError(...given: unknown[]): void {
  const isExpected = (each: unknown) =>
    [SignInEnded, AssetUploadRefusal, OfflineError, ReadGivenUp].some((kind) => each instanceof kind);
  if (!given.some(isExpected)) console.error(...given);
}
