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
  /** Other programs' words for the choices of this picker. */
  aliases?: DeclaredMap;
  anyLetterCase?: true;
  typedWord?: TypedWord;
  rowChoices?: RowChoices;
  emptyNote?: string;
  dependsOn?: readonly string[];
  modes?: readonly FieldChoice[];
  searchPlaceholder?: string;
  /** The types of credentials that the field takes. Without them it takes any. */
  credentialTypes?: readonly string[];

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
  /** The rows sit in a map under this key, beside keys that other fields read. */
  wrapperKey?: string;
  /** The rows always sit one level down, under this key of the field's own value. */
  rowsKey?: string;
  /**
   * The rows may sit in one list for each type of value, walked in this order. Each type tells what a key reads as that
   * a row of it lacks.
   */
  typeLists?: Readonly<Record<string, DeclaredMap>>;
  /** While the sibling collection `field` sits in a wrapper, this field is read there, under `key`. */
  inWrapper?: { field: string; key: string };
  /** Read in this order while the field's own key holds nothing. */
  n8nKeys?: readonly string[];
  /** The keys of a group that the run reads at the top of the node first. */
  readsTopFirst?: readonly string[];

  keyLabel?: string;
  valueLabel?: string;
  /** The keys of the maps in which the pairs may sit. A new such map uses the first. */
  wrapperKeys?: readonly string[];
  rowTypes?: RowTypes;

  /** While the field's own key is missing, the run reads it in the node's `options`. */
  fallsBackToOptions?: true;
  /** Its key there, if it has another one. A dot leads into a map inside the map. */
  optionsKey?: string;
  /** There it is a list: the texts under `key` of the entries under `rows`. */
  optionsList?: { rows: string; key: string };
  wholeTextNamesNodes?: true;
}

/** A picker that also takes any word that it does not offer. */
export interface TypedWord {
  /** The choice that stands for such a word. */
  choice?: unknown;
  /** The text field in which the word is typed. */
  field?: string;
}

/** A picker that also offers each row of the sibling collection `field`. */
export interface RowChoices {
  field?: string;
  /** The inner field that names a row. */
  labelKey?: string;
}

/** The types that a row of a name/value field may have. */
export interface RowTypes {
  /** Where a saved row names its type. */
  key: string;
  label: string;
  default: string;
  options: readonly RowType[];
  /** When the form offers the types. */
  showWhen?: ShowRule | readonly ShowRule[];
}

export interface RowType extends FieldChoice {
  value: string;
  /** The label of the value's box. */
  valueLabel?: string;
  /** Where a saved row of the type holds its value. Without one, under "value". */
  valueKey?: string;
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
