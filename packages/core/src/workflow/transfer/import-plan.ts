import { drawnStart } from '../../text/cut-text';
import { isFilledText } from '../../text/is-filled-text';
import { toFoldedText, type VisibleText } from '../../text/visible-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { ownValue } from '../../value/own-value';
import { checkGraphText } from '../graph-clipboard/check-graph';
import { ensureIds } from '../graph/node-ids';
import { heldNodesFinder, startAtTypeVersions } from '../graph/type-versions';
import type { GraphNode, WorkflowGraph } from '../graph/workflow-graph';
import { NEW_WORKFLOW_NAME } from '../list/workflow-list';
import { credentialKeysOf } from '../node-form/field-values';
import type { WorkflowCredential } from '../node-form/node-form-endpoints';
import { fieldValuesIn } from '../node-form/field-places';
import { visibleFields } from '../node-form/field-visibility';
import type { NodeType, NodeTypeLookup } from '../node-form/node-type';
import type { TransferParts } from './export-graph';
import { holdsSecret, withOwnSecrets } from './without-secrets';

export interface ImportPlan {
  summary: ImportSummary;
  /** The graph to save, with the ids of the credentials that were found. */
  graph: WorkflowGraph;
}

export interface ImportSummary {
  nodeCount: number;
  /** The node types in the file that this program knows, each once. */
  knownTypes: readonly string[];
  unknownTypes: readonly string[];
  matchedCredentials: readonly MatchedCredential[];
  emptyCredentials: readonly EmptyCredential[];
  /** The names of the nodes whose password is not in the file and must be typed again. */
  withoutPassword: readonly string[];
}

export interface MatchedCredential {
  node: string;
  credential: string;
}

export interface EmptyCredential {
  node: string;
  /** The name of the credential in the file. Empty if it has none. */
  wanted: string;
}

/**
 * The result of an import before it is carried out. `held` is the graph that it would replace, or null for a new
 * workflow.
 */
export function planImport(
  graph: WorkflowGraph,
  { typeOf, credentials }: TransferParts,
  held: WorkflowGraph | null,
): ImportPlan {
  const known = new Set<string>();
  const unknown = new Set<string>();
  const matchedCredentials: MatchedCredential[] = [];
  const emptyCredentials: EmptyCredential[] = [];
  const withoutPassword: string[] = [];
  const heldNodeOf = heldNodesFinder(graph, held);

  const nodes = graph.nodes.map((node): GraphNode => {
    const type = typeOf(node.type);
    (type ? known : unknown).add(node.type);
    if (!type) return node;

    const { credentials: block, ...rest } = node;
    const parameters = { ...node.parameters };
    const empty = new Map<string, EmptyCredential>();
    for (const key of credentialKeysOf(type)) {
      const wanted = wantedIn(block, key);
      const id = parameters[key];
      const hadId = isFilledText(id) || typeof id === 'number';
      delete parameters[key];
      // Copied nodes contain ids in place of names. A plain number is no proof, because another site may have given the
      // same one to a different credential.
      const found = wanted
        ? credentialFor(wanted, credentials)
        : credentials.find((each) => each.id === id && !/^\d+$/.test(each.id));
      if (found) {
        parameters[key] = found.id;
        matchedCredentials.push({ node: node.name, credential: found.name });
      } else if (wanted || hadId) empty.set(key, { node: node.name, wanted: wanted?.name ?? '' });
    }
    const own = heldNodeOf(node)?.parameters;
    const imported = own ? withOwnSecrets(parameters, own, type) : parameters;
    for (const [key, entry] of empty) if (!imported[key]) emptyCredentials.push(entry);
    const wasProtected = own ? holdsSecret(own, type.fields) : asksForPassword(type, imported);
    if (wasProtected && !holdsSecret(imported, type.fields)) withoutPassword.push(node.name);
    return { ...rest, ...(node.parameters && { parameters: imported }) };
  });

  const planned = startAtTypeVersions({ ...graph, nodes }, typeOf, held);
  // If somebody has copied a node within the file, two nodes have the same id, and the canvas would confuse them.
  ensureIds(planned);
  return {
    summary: {
      nodeCount: nodes.length,
      knownTypes: [...known],
      unknownTypes: [...unknown],
      matchedCredentials,
      emptyCredentials,
      withoutPassword,
    },
    graph: planned,
  };
}

/** Whether the node's form has an empty field for a password. */
function asksForPassword({ fields }: NodeType, parameters: Readonly<Record<string, unknown>>): boolean {
  const values = fieldValuesIn(fields, parameters);
  return visibleFields(fields, values).some(({ kind, key }) => kind === 'password' && !values[key]);
}

interface WantedCredential {
  name: string;
  /** Empty if the file does not contain the type. */
  type: string;
}

function wantedIn(block: unknown, key: string): WantedCredential | null {
  const entry = isPlainRecord(block) ? ownValue(block, key) : undefined;
  if (!isPlainRecord(entry) || !isFilledText(entry.name)) return null;
  return { name: entry.name, type: isFilledText(entry.type) ? entry.type : '' };
}

/** The type must match too, because a node could otherwise receive the secret of another service. */
const credentialFor = ({ name, type }: WantedCredential, credentials: readonly WorkflowCredential[]) =>
  credentials.findLast((each) => each.name === name && (type === '' || each.type === type));

export interface ReadImport {
  /** Why the text cannot be imported, as a message for the person. */
  why: string;
  /** Null if the text cannot be imported, and until the credentials are loaded. */
  intoOpen: ImportPlan | null;
  asNew: ImportPlan | null;
  name: string;
}

export interface ReadImportParts {
  typeOf: NodeTypeLookup;
  /** The credentials that the open workflow may use. Undefined until they are loaded. */
  credentials: readonly WorkflowCredential[] | undefined;
  /** The credentials that a new private workflow could use. */
  newWorkflowCredentials: readonly WorkflowCredential[] | undefined;
  openGraph: WorkflowGraph;
}

/** Reads a text that a person wants to import, into the open workflow or as a new one. */
export function readImport(text: string, parts: ReadImportParts): ReadImport {
  const nothing = { why: '', intoOpen: null, asNew: null, name: NEW_WORKFLOW_NAME };
  if (text.trim() === '') return nothing;
  const checked = checkGraphText(text);
  if (!checked.ok) return { ...nothing, why: checked.reason };

  const { typeOf, credentials, newWorkflowCredentials, openGraph } = parts;
  const plan = (open: readonly WorkflowCredential[] | undefined, held: WorkflowGraph | null) =>
    open ? planImport(checked.graph, { typeOf, credentials: open }, held) : null;
  return {
    why: '',
    intoOpen: plan(credentials, openGraph),
    asNew: plan(newWorkflowCredentials, null),
    name: importNameOf(checked.name),
  };
}

/** The name of a workflow that is created from a file. */
const importNameOf = (name: string | undefined): string => name?.trim() || NEW_WORKFLOW_NAME;

export const credentialMatchesText = (pairs: readonly MatchedCredential[]): VisibleText =>
  fileNamesText(pairs.map(({ node, credential }) => `${node}（${credential}）`));

export const emptyCredentialsText = (pairs: readonly EmptyCredential[]): VisibleText =>
  fileNamesText(pairs.map(({ node, wanted }) => (wanted ? `${node}（${wanted}）` : node)));

/** Names from a file of somebody else, by which the person decides whether to import it. */
export const fileNamesText = (names: readonly string[]): VisibleText =>
  toFoldedText(drawnStart(names.join('、')));
