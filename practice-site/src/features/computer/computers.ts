import { isComputerOnline } from '@velmora/core/ai-agent/environments/environment';
import type { RequestAnswer, SignedRequest } from '@velmora/core/platform/signed-request';
import {
  browserRequestEndpoints,
  folderRequestEndpoints,
} from '@velmora/core/work-folder/computer-endpoints';
import { randomUUID } from 'node:crypto';
import { channelOfPerson } from '../../kit/live-channel';
import type { Site } from '../../kit/site';
import type { ComputerAsk } from './computer-ask';
import { signedRequestOf } from './signing-key';

declare module '../../kit/feature' {
  interface SiteRows {
    computerReports: ComputerReportRow;
    signingKeys: SigningKeyRow;
  }
}

/** What a Computer last reported, apart from what its synced `computers` row holds. Both have the same id. */
interface ComputerReportRow {
  id: string;
  personId: string;
  key: string;
  kinds: string[];
  abilities: string[];
  browserKinds: string[];
}

interface SigningKeyRow {
  id: string;
  privateKeyPem: string;
}

/** The people's Computers, and the signed requests on their way to them: `site.services.computers`. */
export interface Computers {
  /**
   * Has a Computer carry out a Folder Request (`folderPath`) or a Browser Request, and waits for its answer.
   * The site's own failures have the reasons "computer_offline", "expired" and "cancelled".
   */
  ask(request: ComputerAsk): Promise<RequestAnswer>;
  /** If the Computer has already taken the request, its own answer is still used. */
  cancel(requestId: string): void;
  /** Announces a waiting request again. */
  announce(requestId: string): void;
  /** Settles with the id of the person's Computer, once one has reported. */
  whenReported(personId: string): Promise<string>;
  isWorkingFor(conversationId: string): boolean;

  /** The following functions are for the routes. Each finds only the requests of this person and runner. */
  waitingFor(asker: Asker, computerKey: string): string[];
  take(asker: Asker, requestId: string): SignedRequest | null;
  answer(asker: Asker, requestId: string, answer: RequestAnswer): void;
}

export const REQUEST_WIRES = { folder: folderRequestEndpoints, browser: browserRequestEndpoints };

export interface Asker {
  personId: string;
  /** The part of the program that carries out the requests: one for folders, and one for the browser. */
  runner: keyof typeof REQUEST_WIRES;
}

interface OpenRequest extends Asker {
  id: string;
  computerKey: string;
  conversationId: string | undefined;
  signed: SignedRequest;
  isTaken: boolean;
  finish(answer: RequestAnswer): void;
}

const DEFAULT_SECONDS = 60;
/** A Computer stops a request at its expiry, and its answer takes a moment to arrive. */
const GRACE_MS = 2_000;

export function createComputers(site: Site): Computers {
  const { tables } = site;
  const open = new Map<string, OpenRequest>();

  const openTo = ({ personId, runner }: Asker) =>
    [...open.values()].filter((request) => request.personId === personId && request.runner === runner);

  function tell({ personId, runner }: Asker, event: 'waiting' | 'cancelled', data: object): void {
    site.live.broadcast(channelOfPerson(personId), `${runner}-request.${event}`, data);
  }

  function send(
    ask: ComputerAsk,
    computer: ComputerReportRow,
    resolve: (answer: RequestAnswer) => void,
  ): void {
    const { id = randomUUID(), seconds = DEFAULT_SECONDS, signal } = ask;
    const cancel = () => computers.cancel(id);
    const finish = (answer: RequestAnswer) => {
      open.delete(id);
      cancelExpiry();
      signal?.removeEventListener('abort', cancel);
      resolve(answer);
    };
    const cancelExpiry = site.after(seconds * 1000 + GRACE_MS, () => finish(failed('expired')));
    signal?.addEventListener('abort', cancel);

    const isForFolder = 'folderPath' in ask;
    open.set(id, {
      id,
      personId: computer.personId,
      runner: isForFolder ? 'folder' : 'browser',
      computerKey: computer.key,
      conversationId: ask.conversationId,
      signed: signedRequestOf(tables, {
        id,
        computer_key: computer.key,
        expires_at: site.ago(-seconds / 60),
        kind: ask.kind,
        arguments: ask.arguments,
        ...(isForFolder
          ? { folder_path: ask.folderPath, wsl_distribution: ask.wslDistribution ?? undefined }
          : { conversation_id: ask.conversationId }),
      }),
      isTaken: false,
      finish,
    });
    computers.announce(id);
  }

  const computers: Computers = {
    async ask(ask) {
      const computer = tables.computerReports.get(ask.computerId);
      const reportedAt = tables.computers.get(ask.computerId)?.reported_at ?? null;
      if (ask.signal?.aborted) return failed('cancelled');
      if (!computer || !isComputerOnline(reportedAt, site.now())) return failed('computer_offline');
      return new Promise((resolve) => send(ask, computer, resolve));
    },

    cancel(requestId) {
      const request = open.get(requestId);
      if (!request) return;
      tell(request, 'cancelled', { request_id: requestId });
      if (!request.isTaken) request.finish(failed('cancelled'));
    },

    announce(requestId) {
      const request = open.get(requestId);
      if (request) tell(request, 'waiting', { computer_key: request.computerKey });
    },

    whenReported: (personId) =>
      new Promise((resolve) => {
        const look = () => {
          const report = tables.computerReports.find({ personId });
          if (!report) return;
          unsubscribe();
          resolve(report.id);
        };
        const unsubscribe = tables.computerReports.onChange(look);
        look();
      }),

    isWorkingFor: (conversationId) =>
      [...open.values()].some((request) => request.isTaken && request.conversationId === conversationId),

    waitingFor: (asker, computerKey) =>
      openTo(asker).flatMap((request) =>
        !request.isTaken && request.computerKey === computerKey ? request.id : [],
      ),

    take(asker, requestId) {
      const request = openTo(asker).find(({ id }) => id === requestId);
      if (!request || request.isTaken) return null;
      request.isTaken = true;
      return request.signed;
    },

    answer(asker, requestId, answer) {
      const request = openTo(asker).find(({ id }) => id === requestId);
      if (request?.isTaken) request.finish(answer);
    },
  };
  return computers;
}

const failed = (reason: string): RequestAnswer => ({ outcome: 'failed', reason });
