import type * as v from 'valibot';

/** The parts of a schema that are described here. The types of valibot do not say which kinds of schemas have them. */
interface Schema {
  type: string;
  entries?: Record<string, Schema>;
  item?: Schema;
  items?: Schema[];
  wrapped?: Schema;
  value?: Schema;
  options?: readonly unknown[];
  literal?: unknown;
  pipe?: Schema[];
  kind?: string;
  metadata?: { row?: Schema };
}

export interface ShapeWordsOptions {
  /** The fields, such as `data[].id`, whose names this program has introduced. They get a "~". */
  chosen?: ReadonlySet<string>;
  /** Leaves out the fields that may be missing. */
  onlyRequired?: boolean;
}

/** Types with a word of their own. A text is so common that it has none. */
const TYPES: Record<string, string> = {
  number: 'number',
  boolean: 'yes/no',
  blob: 'file',
  unknown: 'anything',
};
const OPTIONAL = new Set(['optional', 'exact_optional', 'undefinedable', 'nullish']);
const WRAPPERS = new Set([...OPTIONAL, 'nullable', 'non_nullable', 'non_optional', 'non_nullish']);

/** Describes JSON in one line, such as `{id, tags?: [text]}`. */
export function shapeWords(schema: v.GenericSchema, options: ShapeWordsOptions = {}): string {
  const { chosen = new Set(), onlyRequired = false } = options;

  function describe(shape: Schema, at: string): string {
    const row = shape.pipe?.find(({ kind }) => kind === 'metadata')?.metadata?.row;
    if (row) return listWords(row, at);
    if (WRAPPERS.has(shape.type)) return describe(shape.wrapped!, at);
    if (shape.pipe && shape.pipe[0]!.type !== shape.type) return describe(shape.pipe[0]!, at);
    switch (shape.type) {
      case 'array':
        return listWords(shape.item!, at);
      case 'tuple':
        return `[${shape.items!.map((item) => describe(item, `${at}[]`) || 'text').join(', ')}]`;
      case 'record':
        return `{*: ${describe(shape.value!, `${at}.*`) || 'text'}}`;
      case 'literal':
        return JSON.stringify(shape.literal);
      case 'picklist':
      case 'enum':
        return shape.options!.map((word) => JSON.stringify(word)).join(' or ');
      case 'union':
      case 'variant':
        return choiceWords((shape.options as Schema[]).map((option) => describe(option, at)));
    }
    return shape.entries ? objectWords(shape.entries, at) : (TYPES[shape.type] ?? '');
  }

  const listWords = (item: Schema, at: string) => `[${describe(item, `${at}[]`) || 'text'}]`;

  function objectWords(entries: Record<string, Schema>, at: string): string {
    const fields = Object.entries(entries).flatMap(([name, field]) => {
      const isOptional = OPTIONAL.has(field.type) || 'fallback' in field;
      if (isOptional && onlyRequired) return [];
      const path = at ? `${at}.${name}` : name;
      const words = describe(field, path);
      return `${chosen.has(path) ? '~' : ''}${name}${isOptional ? '?' : ''}${words && `: ${words}`}`;
    });
    return `{${fields.join(', ')}}`;
  }

  return describe(schema as unknown as Schema, '');
}

/** An id may be a number or a text, and is described as a text. */
function choiceWords(options: string[]): string {
  const different = [...new Set(options)];
  const isText = different.every((words) => words === '' || words === 'number') && different.includes('');
  return isText ? '' : different.map((words) => words || 'text').join(' or ');
}
