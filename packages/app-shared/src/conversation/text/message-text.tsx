import { parseMarkdown } from '@velmora/core/markdown/parse-markdown';
import { memo } from 'react';
import { shallow } from 'zustand/shallow';
import './message-content.css';
import { useMessageLinks } from './use-message-links';
import { usePictureAddresses } from './use-picture-addresses';

export interface MessageTextProps {
  /** Markdown. */
  text: string;
  /** The names that are drawn as mentions. */
  mentions?: readonly string[];
}

/** The words of a message. They are parsed again only when they change. */
export const MessageText = memo(
  function MessageText({ text, mentions }: MessageTextProps) {
    const links = useMessageLinks();
    const pictureAddresses = usePictureAddresses();
    // `parseMarkdown` lets none of the writer's own markup through.
    return (
      <div
        {...links}
        className="message-content"
        dangerouslySetInnerHTML={{ __html: parseMarkdown(text, { mentions, pictureAddresses }) }}
      />
    );
  },
  (old, next) => old.text === next.text && shallow(old.mentions, next.mentions),
);
