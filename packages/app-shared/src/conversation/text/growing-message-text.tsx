import { markdownSectionsOf } from '@velmora/core/markdown/markdown-sections';
import { parseMarkdown } from '@velmora/core/markdown/parse-markdown';
import { memo } from 'react';
import './message-content.css';
import { useMessageLinks } from './use-message-links';
import { usePictureAddresses } from './use-picture-addresses';

/**
 * The words of a reply while it streams. Only the last section is parsed and laid out again, so a word costs as
 * much at the end of a long reply as at its start, and a selection in the earlier ones stays.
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
  // `parseMarkdown` lets none of the writer's own markup through.
  return (
    <div
      className="message-section"
      dangerouslySetInnerHTML={{ __html: parseMarkdown(text, { pictureAddresses }) }}
    />
  );
});
