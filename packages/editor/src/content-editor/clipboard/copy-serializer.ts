import { DOMSerializer } from '@tiptap/pm/model';
import { writeWholeAddresses } from '../../paste-media/own-addresses';

/**
 * Creates the serializer for the HTML of a copy, in which the addresses of the site's own files and pages are complete.
 */
export function copySerializer(origin: string): DOMSerializer {
  const serializer = new DOMSerializer({}, {});
  serializer.serializeFragment = (content, options) => {
    const schema = content.firstChild?.type.schema;
    if (!schema) return new DocumentFragment();
    const copy = DOMSerializer.fromSchema(schema).serializeFragment(content, options);
    writeWholeAddresses(copy, origin);
    return copy;
  };
  return serializer;
}
