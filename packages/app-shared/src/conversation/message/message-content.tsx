/*
 * Draws what a message says, as plain text, formatted text, a download link or a picture. The type
 * is checked first, then whether the content is an attachment address. A file message with such an
 * address becomes a link, and any other must resolve to a site picture before an img element gets
 * it. An address that is not accepted falls back to text.
 */
import { fileNameOfAddress } from '@velmora/core/media-file/file-words';
import { mentionNamesOf } from '@velmora/core/conversation/message-mentions';
import { isFromAI } from '@velmora/core/conversation/sender-types';
import { isSitePicture } from '@velmora/core/media-file/site-picture';
import type { Message } from '@velmora/core/conversation/message';
import { contentIsAttachmentAddress } from '@velmora/core/conversation/message-attachments';
import { DownloadLink } from '../attachments/download-link';
import { ConversationIcon } from '../conversation-icon';
import { MessageText } from '../text/message-text';
import { usePictureAddresses } from '../text/use-picture-addresses';

/** The content of a message, depending on its type. */
export function MessageContent({ message }: { message: Message }) {
  // The hook runs before the early returns, so that its order stays the same when the type of a
  // message changes.
  const pictureAddresses = usePictureAddresses() ?? [];
  const { type, content } = message;
  if (type === 'system') return <p className="text-sm wrap-anywhere text-muted">{content}</p>;
  if (type !== 'text' && type !== 'image' && type !== 'file') return null;
  if (!contentIsAttachmentAddress(message))
    return <MessageText text={content} mentions={mentionNamesOf(message)} isReply={isFromAI(message)} />;
  if (type === 'file') return <FileMessageLink address={content} />;
  // The address is whatever the sender's client sent. Another host would learn who reads the message.
  const address = URL.parse(content.trim(), location.href)?.href ?? '';
  // The address was resolved against the page, so a relative /a.png counts as a picture of this
  // origin.
  if (!isSitePicture(address, [`${location.origin}/`, ...pictureAddresses]))
    return <MessageText text={content} />;
  return <img src={content} alt="Image" loading="lazy" className="my-1 max-w-[min(100%,28rem)] rounded-lg" />;
}

export function FileMessageLink({ address }: { address: string }) {
  return (
    <DownloadLink
      address={address}
      name={fileNameOfAddress(address)}
      className="flex w-fit items-center gap-1.5 py-1 text-sm text-primary-ink underline-offset-4 hover:underline"
    >
      <ConversationIcon name="download" />
      下載檔案
    </DownloadLink>
  );
}
