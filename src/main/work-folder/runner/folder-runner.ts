/*
 * Carries out checked folder requests. For each request it finds the folder's place, picks the
 * kind by name and hands both to runFolderKind, which parses the arguments and turns exceptions
 * into answers. A missing folder does not always end the request, since a kind with a forMissing
 * variant then runs with the place's key alone. An abort is answered with CANCELLED at each stage
 * that checks the signal.
 */
import { isThePlace, placeKeyOf } from '@velmora/core/platform/local-folder-place';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { Timers } from '@velmora/core/time/timers';
import { isRecord } from '@velmora/core/value/is-record';
import { CANCELLED, failed, failedWith, refused } from '../../signed-requests/request-answers';
import {
  createSignedRequestRunner,
  type RequestCheck,
  type SignedRequestRunner,
} from '../../signed-requests/signed-request-runner';
import type { FolderPlace } from '../places/folder-place';
import type { FolderPlaces } from '../places/folder-places';
import type { CheckedFolderRequest } from './check-folder-request';
import { BadFolderArguments, type FolderKind } from './folder-kind';

export interface FolderRunnerParts {
  readonly places: Pick<FolderPlaces, 'ofRequest'>;
  readonly kinds: Readonly<Record<string, FolderKind>>;
  readonly check: RequestCheck<CheckedFolderRequest>;
  readonly timers: Timers;
}

/** Creates the runner, which is the only way in which the site's agent can act in the person's folders. */
export function createFolderRunner({ places, kinds, check, timers }: FolderRunnerParts): SignedRequestRunner {
  return createSignedRequestRunner({
    name: 'FolderRunner',
    check,
    // Decides whether a request belongs to some work. A conversation id in the arguments settles
    // it alone: a request of conversation 'a' does not belong to work of 'b', even in the same
    // folder. Only without an id are the folders compared. The arguments are still unparsed here,
    // hence isRecord.
    isOf({ arguments: args, folder }, work) {
      const owner = isRecord(args) ? args.conversation_id : undefined;
      if (owner !== undefined) return owner === work.conversationId;
      return work.folder !== undefined && isThePlace(folder, work.folder);
    },
    timers,
    async run(request, signal) {
      if (signal.aborted) return CANCELLED;
      const found = await places.ofRequest(request.folder);
      // The kind is any string from the request. Plain indexing with 'toString' would find an
      // inherited function, while hasOwn leaves it undefined, and it is refused below.
      const kind = Object.hasOwn(kinds, request.kind) ? kinds[request.kind] : undefined;
      if (!found.ok) {
        // The key is computed from the request, because no place was found that could supply it.
        return found.reason === 'folder_missing' && kind?.forMissing
          ? runFolderKind(kind.forMissing, request.arguments, { key: placeKeyOf(request.folder) }, signal)
          : refused(found.reason);
      }
      return kind ? runFolderKind(kind, request.arguments, found.place, signal) : refused('kind_not_carried');
    },
  });
}

/** Runs one kind, and turns an exception into an answer. */
export async function runFolderKind<Place = FolderPlace>(
  kind: FolderKind<unknown, Place>,
  args: unknown,
  place: Place,
  signal: AbortSignal,
): Promise<RequestAnswer> {
  try {
    // Finding the place can take seconds if a WSL distribution must start first.
    signal.throwIfAborted();
    // The await is needed: without it, a rejection of carryOut would bypass the catch below.
    return await kind.carryOut(kind.parse(args), place, signal);
  } catch (error) {
    // Comes first, because a kind that is stopped midway may throw any error, which would
    // otherwise be reported as a failure.
    if (signal.aborted) return CANCELLED;
    return error instanceof BadFolderArguments ? failed('bad_arguments') : failedWith(error);
  }
}
