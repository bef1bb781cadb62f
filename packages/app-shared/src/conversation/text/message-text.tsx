import { parseMarkdown } from '@velmora/core/markdown/parse-markdown';
import { memo } from 'react';
import { shallow } from 'zustand/shallow';
import './message-content.css';
import { useMessageLinks } from './use-message-links';
import { usePictureAddresses } from './use-picture-addresses';

export interface MessageTextProps {
  text: string;
  /** The names that are highlighted as mentions. */
  mentions?: readonly string[];
  /** Whether the agent has written it. */
  isReply?: boolean;
}

/** The text of a message. It is parsed again only if it changes. */
export const MessageText = memo(
  function MessageText({ text, mentions, isReply }: MessageTextProps) {
    const links = useMessageLinks();
    const pictureAddresses = usePictureAddresses();
    // This is safe, because `parseMarkdown` removes all HTML that the writer typed.
    return (
      <div
        {...links}
        className="message-content"
        dangerouslySetInnerHTML={{ __html: parseMarkdown(text, { mentions, pictureAddresses, isReply }) }}
      />
    );
  },
  (old, next) =>
    old.text === next.text && old.isReply === next.isReply && shallow(old.mentions, next.mentions),
);
