interface KindTraits {
  /** Contains other fields, which show their own results. */
  nestsFields?: true;
  /** Uses the shared text box, so that fixed values and expressions look the same. */
  drawsFieldBox?: true;
  /** Its value is not a single text, so the whole field cannot be an expression, and no data can be dropped on it. */
  holdsStructuredValue?: true;
  /**
   * Its text is used exactly as typed, unless the field allows expressions. An "=" at the beginning has no special
   * meaning.
   */
  keepsTypedText?: true;
  /** Dropped data is inserted without braces. */
  insertsWithoutBraces?: true;
  /** Its value is chosen, so dropped data replaces it. */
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
  code: { insertsWithoutBraces: true },
} satisfies Record<string, KindTraits>;

export type FieldKind = keyof typeof FIELD_KINDS;

/** Whether this build supports the kind. */
export const isKnownFieldKind = (kind: string): kind is FieldKind => Object.hasOwn(FIELD_KINDS, kind);

export const nestsFields = (kind: string) => traitsOf(kind).nestsFields === true;
export const drawsFieldBox = (kind: string) => traitsOf(kind).drawsFieldBox === true;
export const holdsStructuredValue = (kind: string) => traitsOf(kind).holdsStructuredValue === true;
export const keepsTypedText = (kind: string) => traitsOf(kind).keepsTypedText === true;
export const insertsWithoutBraces = (kind: string) => traitsOf(kind).insertsWithoutBraces === true;
export const isPicked = (kind: string) => traitsOf(kind).isPicked === true;

const traitsOf = (kind: string): KindTraits => (isKnownFieldKind(kind) ? FIELD_KINDS[kind] : {});
