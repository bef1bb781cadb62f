/** A type of node as the site describes it. */
export interface NodeType {
  /** The value of `type` in its nodes. */
  name: string;
  label: string;
  description: string;
  /** "trigger", "core", "action" or "transform". A newer site may send others. */
  group: string;
  icon: string;
  /** The version of new nodes. */
  typeVersion: number;
  fields: readonly NodeField[];
  /** False for a type that cannot run, such as the sticky note. */
  runnable: boolean;
  /** False for a type that is shown, but cannot be added. */
  listed: boolean;
  inputs: number;
  inputNames: readonly string[];
  /** Whether the number of inputs comes from the node's parameter `numberInputs`. */
  dynamicInputs: boolean;
  /** One entry for each output. */
  outputs: readonly unknown[];
  outputNames: readonly string[];
  /** Whether the settings for retrying have no effect. */
  neverRetries: boolean;
}

/**
 * A field of a node's form as the site describes it. Optional properties are missing if the site has sent a value of a
 * wrong type. A boolean only counts if it is exactly `true`.
 */
export interface NodeField {
  /** One of `FIELD_KINDS`. A newer site may send others. */
  kind: string;
  /** The key of the value in the node's `parameters`. */
  key: string;
  label: string;
  description: string;
  default: unknown;
  required: boolean;
  allowsExpression: boolean;
  /** When the field is visible. Of several rules, one must be met. Without a rule it is always visible. */
  showWhen?: ShowRule | readonly ShowRule[];
  /** The title of the section that contains the field. */
  section?: string;
  hiddenOnPrivateWorkflow?: true;

  options?: readonly FieldChoice[];
  multiple?: true;
  numeric?: true;
  /** If the option is saved within an object, its key there. */
  choiceKey?: string;
  /** The option that an empty value means. */
  blankReads?: string;
  /** Whether an empty value means the default. */
  blankReadsDefault?: true;
  /** Names that other programs use for the options. */
  aliases?: DeclaredMap;
  /** Whether upper and lower case are the same in a saved option. */
  anyLetterCase?: true;
  /** For a select that also accepts a typed text: the option that means this. The text has a field of its own. */
  typedWord?: { choice?: unknown };
  /** For a select that also offers each row of another field's list. Its values name that field and the label's. */
  rowChoices?: DeclaredMap;
  emptyNote?: string;
  /** The keys of the fields on which the options from the site depend. */
  dependsOn?: readonly string[];
  /** The ways of giving the value, such as picking from a list or typing an id. */
  modes?: readonly FieldChoice[];
  searchPlaceholder?: string;

  min?: number;
  max?: number;
  step?: number;
  /** The initial number of lines in a text box. */
  rows?: number;
  /** The text of a notice. */
  content?: string;
  /** The language of a code editor. */
  language?: string;

  /** The fields in each row of a list, or in a group. */
  fields?: readonly NodeField[];
  addLabel?: string;
  /** Whether the person adds the fields of a group one by one. */
  addable?: true;
  /** The rows may be in an object under this key, beside keys that other fields use. */
  wrapperKey?: string;
  /** The rows are always under this key of the field's value. */
  rowsKey?: string;
  /**
   * The rows may be in separate lists for each type, which are read in this order. Each type has default values for
   * missing keys of its rows.
   */
  typeLists?: Readonly<Record<string, DeclaredMap>>;
  /**
   * If the rows of the field `field` are in an object (see `wrapperKey`), this field is read from there too,
   * under `key`.
   */
  inWrapper?: { field: string; key: string };
  /** Other keys that are tried in this order if the field's own key has no value. */
  n8nKeys?: readonly string[];
  /** The keys of a group that the workflow first looks for at the top level of the node. */
  readsTopFirst?: readonly string[];

  keyLabel?: string;
  valueLabel?: string;
  /** The keys under which the name/value pairs may be. The first one is used for new values. */
  wrapperKeys?: readonly string[];
  rowTypes?: RowTypes;

  /** If the field's own key is missing, the workflow reads the value from the node's `options`. */
  fallsBackToOptions?: true;
  /** The key in `options`, if it differs. A dot means a key within an object. */
  optionsKey?: string;
  /** In `options` the value is a list: the texts under `key` in the entries of `rows`. */
  optionsList?: { rows: string; key: string };
  /** Whether the text can refer to nodes without being an expression, as code does. */
  wholeTextNamesNodes?: true;
}

/** The types of the rows in a field with name/value pairs. */
export interface RowTypes {
  /** The key of a saved row that contains its type. */
  key: string;
  label: string;
  default: string;
  options: readonly RowType[];
  /** When the form shows a select for the type. */
  showWhen?: ShowRule | readonly ShowRule[];
}

export interface RowType extends FieldChoice {
  value: string;
  /** The label of the box for the value. */
  valueLabel?: string;
  /** The key of a saved row that contains the value. The default is "value". */
  valueKey?: string;
}

export interface FieldChoice {
  value: string | number;
  label: string;
}

/** For each field key, the required value or a list of possible ones. */
export type ShowRule = Readonly<Record<string, unknown>>;

type DeclaredMap = Readonly<Record<string, unknown>>;

/** Finds a node type by its name. Returns undefined while the types are being loaded. */
export type NodeTypeLookup = (typeName: string) => NodeType | undefined;
