/*
 * Joins the live channel of a page, even while the site has not created that page yet. In that
 * case the socket is wrapped, so that joining waits for the created page's id.
 */
import { pageChannelName } from '@velmora/core/document/page-channel';
import { earlyIds } from '@velmora/core/http/early-ids';
import { lateChannel } from '@velmora/core/web/collab/late-channel';
import { type BodyChannelOptions, joinBodyChannel } from '../../live-body/body-channel';

type PageChannelOptions = Omit<BodyChannelOptions, 'channelName'> & { pageId: string };

export const joinPageChannel = ({ pageId, socket, ...options }: PageChannelOptions) =>
  joinBodyChannel({
    ...options,
    channelName: pageChannelName(earlyIds.currentId(pageId)),
    socket: socket && earlyIds.isAwaited(pageId) ? onceCreated(pageId, socket) : socket,
  });

/** Joins the channel when the site has created the page, unless the page was closed before. */
function onceCreated(pageId: string, socket: NonNullable<BodyChannelOptions['socket']>) {
  let hasLeft = false;
  // If the page is left first, this never resolves, so no channel is joined.
  const created = new Promise<string>((resolve) => {
    void earlyIds.whenCreated(pageId).then((id) => hasLeft || resolve(pageChannelName(id)));
  });
  return {
    joinPresence: () => lateChannel(created.then((name) => socket.joinPresence(name))),
    leave() {
      hasLeft = true;
      // While the id is awaited, no channel has been joined that could be left.
      if (!earlyIds.isAwaited(pageId)) socket.leave(pageChannelName(earlyIds.currentId(pageId)));
    },
  };
}
