import type { HeldUpdates, RowUpdateLogAnswer } from '@velmora/core/custom-data/row/row-body-requests';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import type { BodySource } from '../../live-body/live-body-host';
import { openRowBody, type OpenedRowBody, type OpenRowBodyOptions } from './open-row-body';

/** The stored updates of a row's body on the site. */
export interface RowBodyLog {
  read(held?: HeldUpdates): Promise<RowUpdateLogAnswer>;
  send(payload: string, socketId: string | undefined): Promise<unknown>;
}

/** From where the body of an open row is read, and where its updates are sent. */
export type RowBodySource = BodySource<LoadedBody> & Pick<RowBodyLog, 'send'>;

export const siteLogSource = (log: RowBodyLog): RowBodySource => ({
  async load(draw) {
    const loaded = await log.read();
    draw(loaded.updates);
    return loaded;
  },
  readSite: () => log.read(),
  send: log.send,
});

/** Reads the body from the copy on the device first, and keeps the copy up to date. */
export function deviceCopySource(
  log: RowBodyLog,
  copies: () => Pick<OpenRowBodyOptions, 'cache' | 'personId' | 'rowId' | 'tableId'>,
): RowBodySource {
  let opened: OpenedRowBody | null = null;
  return {
    async load(draw, hasGap) {
      opened = await openRowBody({ ...copies(), read: log.read, draw, hasGap });
      return opened.loaded;
    },
    readSite: () => opened?.readSite() ?? log.read(),
    follow: (apply) => opened!.follow(apply),
    received: (payload) => opened?.add(payload),
    async send(payload, socketId) {
      await log.send(payload, socketId);
      opened?.add(payload);
    },
  };
}
