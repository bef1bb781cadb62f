import { claimRowSeed, readRowUpdates, sendRowUpdate } from '@velmora/core/custom-data/row/row-body-requests';
import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { onRejoin } from '@velmora/core/web/collab/on-rejoin';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { RowBodyCache } from '@velmora/sync/custom-table/row-body-cache';
import { joinBodyChannel } from '../../live-body/body-channel';
import { createLiveBody, type LiveBody } from '../../live-body/live-body';
import type { BackgroundSender } from '../../live-body/background-sender';
import type { PageLeave } from '../../live-body/page-leave';
import { deviceCopySource, siteLogSource } from './row-body-source';
import type { RowBodyPort } from './row-body-port';

/** The current state of the component that shows the row's body. */
export interface RowBodyScreen {
  /** Whether 內容 is visible. */
  drawsBody: boolean;
  mayEdit(): boolean;
  /** Returns undefined while there is no editor. */
  readBody(): BodyDoc | undefined;
  /** The copies of row bodies on the device, and the table of the row. */
  bodyCopies: { cache: RowBodyCache; tableId: string } | null;
  onBodyReadFailed(): void;
  onBodySaveFailed(failed: boolean): void;
  /** Called if the site refuses the last changes of the body for good after the dialog was closed. */
  onEditsLost(error: unknown, body: BodyDoc | undefined): void;
}

export interface RowLiveBodyOptions {
  port: RowBodyPort;
  http: HttpClient;
  /** Null if the dialog was opened offline, or if there is no connection. */
  socket: CollabSocket | null;
  person: PresenceMember | null;
  connectivity: Connectivity;
  backgroundSender: BackgroundSender;
  leave: PageLeave | null;
  /** Whether the dialog was opened offline. It then only shows the body from the device. */
  keptCopy: boolean;
  latest(): RowBodyScreen;
  openAgain(): void;
}

export const BODY_NOT_LOADED =
  "[custom-data] the row's body did not load; it is read again after a wait, or once the connection is back:";

/** Creates the live body of an open row, with the channel, requests and copies of the row. */
export function createRowLiveBody(options: RowLiveBodyOptions): LiveBody {
  const { port, http, socket, person, backgroundSender, keptCopy, latest } = options;
  const { rowId, through } = { rowId: () => port.state().rowId, through: () => port.state().through };
  const newRowKey = crypto.randomUUID();
  const queueName = () => `row-body:${rowId() ?? newRowKey}`;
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

  function reportSaves(fail: boolean): void {
    if (fail === saveFails) return;
    saveFails = fail;
    latest().onBodySaveFailed(fail);
    // The row itself may have been deleted or restored, which the dialog finds out by reading it.
    port.rowTouched();
  }

  const live: LiveBody = createLiveBody({
    ...options,
    queueName,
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
      if (joined.channel) {
        joined.channel.listen(ROW_CHANNEL_EVENTS.touched, port.rowTouched);
        onRejoin(joined.channel, port.rowTouched);
      }
      return joined;
    },
    source: {
      ...source,
      async load(draw, hasGap) {
        const loaded = await source.load(draw, hasGap);
        const name = queueName();
        if (loaded.updates.length > 0 || !backgroundSender.holdsReplaceable(name)) return loaded;
        // The dialog of this new row was closed a moment ago, and its text is only in the copy that is still being saved.
        await backgroundSender.whenTried(name);
        // What is typed now would replace that copy. After this error, the body is read again later.
        if (backgroundSender.holdsReplaceable(name)) throw new Error('The earlier text is not saved yet.');
        const again = await source.readSite();
        draw(again.updates);
        return again;
      },
      follow: (apply) =>
        source.follow?.((payload) => {
          apply(payload);
          // The last copy that this window saved lacks the update, so another copy is saved.
          if (savedACopy) live.cachedCopy.queueRead(latest().readBody);
        }) ?? (() => {}),
    },
    socketId: () => socket?.socketId(),
    sendUpdate: source.send,
    claimSeed: () => claimRowSeed(http, rowId()!, through()),
    bringToSite: port.requireRow,
    isHeldBack: port.isBodyHeldBack,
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
    onSaveError: () => reportSaves(true),
    onSaved: () => reportSaves(false),
    onEditsLost: (error, body) => latest().onEditsLost(error, body),
  });
  return live;
}
