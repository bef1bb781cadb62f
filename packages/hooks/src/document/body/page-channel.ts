import { type BodyChannelOptions, joinBodyChannel } from '../../live-body/body-channel';

export const PAGE_UPDATED = '.page.updated';

export const joinPageChannel = ({
  pageId,
  ...options
}: Omit<BodyChannelOptions, 'channelName'> & { pageId: string }) =>
  joinBodyChannel({ ...options, channelName: `document.page.${pageId}` });
