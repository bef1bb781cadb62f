import { logError } from '../../http/log-error';
import { systemTimers, type Timers } from '../../time/timers';
import type { Message } from '../message';

export const ATTACHMENT_HOLD_MS = 10_000;

/**
 * True for an empty message. The site saves a message before its attachments, and nothing in the message tells whether
 * any follow.
 */
export function isAwaitingAttachments(message: Pick<Message, 'content' | 'pics' | 'files'>): boolean {
  return message.content === '' && message.pics.length === 0 && message.files.length === 0;
}

/** Holds back an empty new message until its attachments have synced, so that its notification can name them. */
export interface AttachmentHold {
  add(message: Message): void;
  /** Delivers the held messages whose attachments have synced. */
  recheck(): Promise<void>;
  /** Drops all held messages for good. */
  clear(): void;
}

export interface AttachmentHoldParts {
  holdMs: number;
  /** The messages as they are stored on the device now, without the deleted ones. */
  reread(ids: string[]): Promise<Message[]>;
  deliver(message: Message): void | Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

export function createAttachmentHold({
  holdMs,
  reread,
  deliver,
  timers = systemTimers,
}: AttachmentHoldParts): AttachmentHold {
  const cancelById = new Map<string, () => void>();
  let cleared = false;

  /** Returns true only for the first caller, so that no message is delivered twice. */
  const takeOut = (id: string) => {
    cancelById.get(id)?.();
    return cancelById.delete(id);
  };

  const deliverAsItIs = async (id: string) => {
    takeOut(id);
    try {
      const [message] = await reread([id]);
      if (message && !cleared) await deliver(message);
    } catch (error) {
      logError('[attachmentHold] delivery failed:', error);
    }
  };

  return {
    add({ id }) {
      if (cleared || cancelById.has(id)) return;
      cancelById.set(
        id,
        timers.after(holdMs, () => void deliverAsItIs(id)),
      );
    },

    async recheck() {
      const asked = [...cancelById.keys()];
      if (asked.length === 0) return;
      const found = await reread(asked);
      for (const id of asked) if (!found.some((message) => message.id === id)) takeOut(id);
      for (const message of found) {
        if (!isAwaitingAttachments(message) && takeOut(message.id)) await deliver(message);
      }
    },

    clear() {
      cleared = true;
      for (const id of cancelById.keys()) takeOut(id);
    },
  };
}
