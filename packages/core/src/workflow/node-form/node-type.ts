/** A node type as the site declares it. */
export interface NodeType {
  /** The `type` of its nodes. */
  name: string;
  label: string;
  description: string;
  /** "trigger", "core", "action" or "transform"; a newer site may send others. */
  group: string;
  icon: string;
  /** The version at which a new node starts. */
  typeVersion: number;
  fields: readonly NodeField[];
  /** False for a type that never runs, such as the sticky note. */
  runnable: boolean;
  /** False for a type that is drawn, but not offered for adding. */
  listed: boolean;
  inputs: number;
  inputNames: readonly string[];
  /** The node's own `numberInputs` tells how many input lines it has. */
  dynamicInputs: boolean;
  /** One entry for each output line. */
  outputs: readonly unknown[];
  outputNames: readonly string[];
  /** The node never retries, whatever its settings say. */
  neverRetries: boolean;
}

/**
 * One field of a node's form as the site declares it. What is optional is absent when the site sent a value of another
 * type, and a yes counts only when it is `true` itself.
 */
export interface NodeField {
  /** One of `FIELD_KINDS`; a newer site may send others. */
  kind: string;
  /** Where the node's `parameters` hold the value. */
  key: string;
  label: string;
  description: string;
  default: unknown;
  required: boolean;
  allowsExpression: boolean;
  /** Without a rule the field always shows. Of several rules one must hold, and an empty list counts as no rule. */
  showWhen?: ShowRule | readonly ShowRule[];
  /** The title of the card in which the field is drawn. */
  section?: string;
  hiddenOnPrivateWorkflow?: true;

  options?: readonly FieldChoice[];
  multiple?: true;
  numeric?: true;
  choiceKey?: string;
  blankReads?: string;
  blankReadsDefault?: true;
  aliases?: DeclaredMap;
  anyLetterCase?: true;
  typedWord?: DeclaredMap;
  rowChoices?: DeclaredMap;
  emptyNote?: string;
  dependsOn?: readonly string[];
  modes?: readonly FieldChoice[];
  searchPlaceholder?: string;

  min?: number;
  max?: number;
  step?: number;
  /** How many lines a box of many lines opens with. */
  rows?: number;
  /** The words of a notice. */
  content?: string;
  /** The language of a code box. */
  language?: string;

  /** The inner fields of a collection's row or of a group. */
  fields?: readonly NodeField[];
  addLabel?: string;
  addable?: true;
  wrapperKey?: string;
  rowsKey?: string;
  typeLists?: DeclaredMap;
  inWrapper?: DeclaredMap;
  n8nKeys?: readonly string[];
  keyLabel?: string;
  valueLabel?: string;
  wrapperKeys?: readonly string[];
  rowTypes?: DeclaredMap;

  fallsBackToOptions?: true;
  optionsKey?: string;
  optionsList?: DeclaredMap;
  wholeTextNamesNodes?: true;
}

export interface FieldChoice {
  value: string | number;
  label: string;
}

/** The wanted value, or a list of them, by field key. */
export type ShowRule = Readonly<Record<string, unknown>>;

type DeclaredMap = Readonly<Record<string, unknown>>;

/** Finds a node type by its name. While the types are still being read, it finds none. */
export type NodeTypeLookup = (typeName: string) => NodeType | undefined;
