interface KindTraits {
  /** Draws fields inside itself, which share the worked-out result of its whole value. */
  nestsFields?: true;
  /** Is drawn in the shared field box, so that a fixed value and an Expression look alike. */
  drawsFieldBox?: true;
  /** Is no single text: the whole field neither becomes an Expression nor takes a dropped piece of data. */
  holdsStructuredValue?: true;
  /** Is a text that means what was typed, unless the field allows an Expression: a "=" at its start is a letter. */
  keepsTypedText?: true;
  /** A dropped piece of data lands without its braces. */
  takesBarePath?: true;
  /** Holds a choice and no text, so a dropped piece of data replaces it. */
  isPicked?: true;
}

const FIELD_KINDS = {
  text: { drawsFieldBox: true, keepsTypedText: true },
  password: { keepsTypedText: true },
  textarea: { drawsFieldBox: true, keepsTypedText: true },
  number: { drawsFieldBox: true },
  boolean: { isPicked: true },
  select: { isPicked: true },
  dynamicSelect: { isPicked: true },
  keyValue: { nestsFields: true, holdsStructuredValue: true },
  collection: { nestsFields: true, holdsStructuredValue: true },
  group: { nestsFields: true, holdsStructuredValue: true },
  json: {},
  resourceLocator: { nestsFields: true, holdsStructuredValue: true },
  resourceMapper: { nestsFields: true, holdsStructuredValue: true },
  credential: { isPicked: true },
  notice: {},
  code: { takesBarePath: true },
} satisfies Record<string, KindTraits>;

export type FieldKind = keyof typeof FIELD_KINDS;

/** Whether this version can draw the kind. */
export const isKnownFieldKind = (kind: string): kind is FieldKind => Object.hasOwn(FIELD_KINDS, kind);

export const nestsFields = (kind: string) => traitsOf(kind).nestsFields === true;
export const drawsFieldBox = (kind: string) => traitsOf(kind).drawsFieldBox === true;
export const holdsStructuredValue = (kind: string) => traitsOf(kind).holdsStructuredValue === true;
export const keepsTypedText = (kind: string) => traitsOf(kind).keepsTypedText === true;
export const takesBarePath = (kind: string) => traitsOf(kind).takesBarePath === true;
export const isPicked = (kind: string) => traitsOf(kind).isPicked === true;

const traitsOf = (kind: string): KindTraits => (isKnownFieldKind(kind) ? FIELD_KINDS[kind] : {});
