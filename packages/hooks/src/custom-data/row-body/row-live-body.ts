import { claimRowSeed, readRowUpdates, sendRowUpdate } from '@velmora/core/custom-data/row/row-body-requests';
import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { RowBodyCache } from '@velmora/sync/custom-table/row-body-cache';
import { joinBodyChannel } from '../../live-body/body-channel';
import { createLiveBody, type LiveBody } from '../../live-body/live-body';
import type { OwedSends } from '../../live-body/owed-sends';
import type { PageLeave } from '../../live-body/page-leave';
import { deviceCopySource, siteLogSource } from './row-body-source';
import type { RowBodyPort } from './row-body-port';

/** What the screen of a row's body tells, as it is at the moment. */
export interface RowBodyScreen {
  /** The box may hide 內容. */
  drawsBody: boolean;
  mayEdit(): boolean;
  /** Nothing while no editor is drawn. */
  readBody(): BodyDoc | undefined;
  /** The device's copies of row bodies, and the table that the row is in. */
  bodyCopies: { cache: RowBodyCache; tableId: string } | null;
  onBodyReadFailed(): void;
  onBodySaveFailed(failed: boolean): void;
  /** The box is gone, and the site refused its last edits of the body for good. */
  onEditsLost(error: unknown, body: BodyDoc | undefined): void;
}

export interface RowLiveBodyOptions {
  port: RowBodyPort;
  http: HttpClient;
  /** Null in a box that was opened offline, and where no socket opened. */
  socket: CollabSocket | null;
  person: PresenceMember | null;
  connectivity: Connectivity;
  owed: OwedSends;
  leave: PageLeave | null;
  /** The box was opened offline. It only shows the body that the device keeps. */
  keptCopy: boolean;
  latest(): RowBodyScreen;
  openAgain(): void;
}

export const BODY_NOT_LOADED =
  "[custom-data] the row's body did not load; it is read again after a wait, or once the connection is back:";

/** The body of one open row: the live body of any host, with the row's channel, requests and copies. */
export function createRowLiveBody(options: RowLiveBodyOptions): LiveBody {
  const { port, http, socket, person, keptCopy, latest } = options;
  const { rowId, through } = { rowId: () => port.state().rowId, through: () => port.state().through };
  const newName = crypto.randomUUID();
  const bodyCopies = keptCopy ? null : latest().bodyCopies;
  let saveFails = false;
  let savedACopy = false;

  const log = {
    read: (held?: Parameters<typeof readRowUpdates>[3]) => readRowUpdates(http, rowId()!, through(), held),
    send: (payload: string, socketId: string | undefined) =>
      sendRowUpdate(http, rowId()!, payload, socketId, through()),
  };
  const source =
    person && bodyCopies
      ? deviceCopySource(log, () => ({ ...bodyCopies, personId: person.id, rowId: rowId()! }))
      : siteLogSource(log);

  function tellSaves(fail: boolean): void {
    if (fail === saveFails) return;
    saveFails = fail;
    latest().onBodySaveFailed(fail);
    // The row itself may be gone, or back. The box finds that out when it reads the row.
    port.rowTouched();
  }

  const live: LiveBody = createLiveBody({
    ...options,
    lane: () => `row-body:${rowId() ?? newName}`,
    updatedEvent: ROW_CHANNEL_EVENTS.updated,
    joinChannel(writerCaret) {
      const id = rowId();
      if (id === null || !latest().drawsBody) return null;
      const joined = joinBodyChannel({
        socket,
        channelName: rowChannelName(id),
        personId: person?.id ?? null,
        writerCaret,
      });
      joined.channel?.listen(ROW_CHANNEL_EVENTS.touched, port.rowTouched);
      return joined;
    },
    source: {
      ...source,
      follow: (apply) =>
        source.follow?.((payload) => {
          apply(payload);
          // The copy that this window saved last lacks the update.
          if (savedACopy) live.cachedCopy.queueRead(latest().readBody);
        }) ?? (() => {}),
    },
    socketId: () => socket?.socketId(),
    sendUpdate: source.send,
    claimSeed: () => claimRowSeed(http, rowId()!, through()),
    bringToSite: port.requireRow,
    isHeldBack: port.holdsBody,
    async saveCachedCopy(json) {
      await port.saveCopy(json);
      savedACopy = true;
    },

    readBody: () => latest().readBody(),
    mayEdit: () => latest().mayEdit(),
    isReadOnly: () => keptCopy,
    openedOffline: () => keptCopy,
    onReadFailed(error) {
      console.warn(BODY_NOT_LOADED, rowId(), error);
      latest().onBodyReadFailed();
    },
    onSaveError: () => tellSaves(true),
    onSaved: () => tellSaves(false),
    onEditsLost: (error, body) => latest().onEditsLost(error, body),
  });
  return live;
}
