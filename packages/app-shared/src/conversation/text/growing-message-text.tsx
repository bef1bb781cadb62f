import { markdownSectionsOf } from '@velmora/core/markdown/markdown-sections';
import { parseMarkdown } from '@velmora/core/markdown/parse-markdown';
import { memo } from 'react';
import './message-content.css';
import { useMessageLinks } from './use-message-links';
import { usePictureAddresses } from './use-picture-addresses';

/**
 * The text of a reply while it streams. Only the last section is parsed and laid out again, so a word costs no more at
 * the end of a long reply, and a selection in earlier sections is kept.
 */
export const GrowingMessageText = memo(function GrowingMessageText({ text }: { text: string }) {
  return (
    <div {...useMessageLinks()} className="message-content">
      {markdownSectionsOf(text).map((section, index) => (
        <Section key={index} text={section} />
      ))}
    </div>
  );
});

const Section = memo(function Section({ text }: { text: string }) {
  const pictureAddresses = usePictureAddresses();
  // This is safe, because `parseMarkdown` removes all HTML that the writer typed.
  return (
    <div
      className="message-section"
      dangerouslySetInnerHTML={{ __html: parseMarkdown(text, { pictureAddresses, isReply: true }) }}
    />
  );
});
