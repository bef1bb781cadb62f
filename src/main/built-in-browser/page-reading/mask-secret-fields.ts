import { nullIfRefused } from '../chrome/cdp-connection';
import { describeNode, isolatedWorld, objectOf } from '../page-acting/page-elements';
import { hidesItsValue } from '../page-acting/secret-fields';
import type { PageDriver } from '../tab-page/page-driver';
import { type PageNode, TYPED_ROLES, walk } from './page-node';

export const SECRET_VALUE = '••••';
/** Past this many, names are masked whole: a page could otherwise keep the main process searching for minutes. */
const MOST_SECRETS = 100;

/**
 * Takes the values of secret fields out of a tree. Chrome repeats a value in three places:
 *
 *     cell "Card 4111…"              the name of what holds the field, or is labelled with it
 *       textbox "Card" = "4111…"     the field's own value
 *         StaticText "4111…"         the text nodes inside the field
 *
 * A field that is not shown has no value here, but can still give its label to others.
 */
export async function maskSecretFields(driver: PageDriver, roots: PageNode[]): Promise<void> {
  const nodes = Array.from(walk(roots), ({ node }) => node);
  const fields = nodes.filter(({ role, value }) => TYPED_ROLES.has(role) || value !== '');
  const areSecret = await Promise.all(fields.map((field) => isSecret(driver, field)));
  const secretFields = fields.filter((_, place) => areSecret[place]);

  const mask = maskOf(secretFields.map(({ value }) => value));
  const labelled = nodes.filter(({ properties }) => properties.some(({ name }) => name === 'labelledby'));
  for (const node of [...ancestorsOf(secretFields), ...labelled]) node.name = mask(node.name);

  const notShown = new Set(nodes.filter(({ ignored }) => ignored).map(({ backendNodeId }) => backendNodeId));
  const hiddenLabelsOf = (node: PageNode) => labelsOf(node).filter((label) => notShown.has(label));
  const labelledFromHiding = labelled.filter((node) => hiddenLabelsOf(node).length > 0);
  for (const frameId of new Set(labelledFromHiding.map((node) => node.frameId))) {
    const nodesHere = labelledFromHiding.filter((node) => node.frameId === frameId);
    const labels = new Set(nodesHere.flatMap(hiddenLabelsOf));
    const secrets = await hiddenSecrets(driver, frameId, labels).catch(nullIfRefused);
    for (const node of nodesHere) node.name = secrets ? maskOf(secrets)(node.name) : SECRET_VALUE;
  }

  for (const field of secretFields) {
    field.value = SECRET_VALUE;
    field.children = [];
  }
}

function maskOf(values: string[]): (name: string) => string {
  const distinct = new Set(values.map((value) => value.trim().replace(/\s+/g, ' ')).filter(Boolean));
  // Longest first: a security code may be a part of the card's number, which must still be found whole.
  const secrets = [...distinct].toSorted((a, b) => b.length - a.length);
  return (name) =>
    secrets.length > MOST_SECRETS
      ? name && SECRET_VALUE
      : secrets.reduce((text, secret) => text.replaceAll(secret, SECRET_VALUE), name);
}

/** The elements that give a node its name. */
const labelsOf = ({ properties }: PageNode) =>
  properties
    .filter(({ name }) => name === 'labelledby')
    .flatMap(({ value }) => value.relatedNodes ?? [])
    .map(({ backendDOMNodeId }) => backendDOMNodeId);

/** A node that Chrome cannot describe counts as secret. */
async function isSecret(driver: PageDriver, { backendNodeId }: PageNode): Promise<boolean> {
  if (backendNodeId === undefined) return false;
  const element = await describeNode(driver, { backendNodeId });
  return element === null || hidesItsValue(driver, element);
}

/** Is given the labels, because no search from the document finds a field in a closed shadow tree. */
const HIDDEN_SECRETS = `function (...labels) {
  const secret = '[autocomplete*="cc-" i], [autocomplete*="password" i], [autocomplete*="one-time-code" i], ' +
    '[type="password" i]';
  const fields = labels.flatMap((label) => [label, ...label.querySelectorAll('*')]);
  const values = fields.filter((field) => field.matches(secret)).map((field) => field.value);
  return values.filter((value) => typeof value === 'string' && value.length < 1000).slice(0, ${MOST_SECRETS + 1});
}`;

async function hiddenSecrets(
  driver: PageDriver,
  frameId: string | undefined,
  labels: ReadonlySet<number>,
): Promise<string[]> {
  const world = await isolatedWorld(driver, frameId ?? driver.mainFrameId, 'velmora-read');
  const objects = await Promise.all(
    Array.from(labels, (label) => objectOf(driver, world, label).catch(nullIfRefused)),
  );
  const { result } = await driver.send<{ result: { value?: string[] } }>('Runtime.callFunctionOn', {
    executionContextId: world,
    functionDeclaration: HIDDEN_SECRETS,
    arguments: objects.filter((objectId) => objectId !== null).map((objectId) => ({ objectId })),
    returnByValue: true,
  });
  return result.value ?? [];
}

function ancestorsOf(nodes: PageNode[]): Set<PageNode> {
  const ancestors = new Set<PageNode>();
  for (const { parent } of nodes) {
    for (let above = parent; above && !ancestors.has(above); above = above.parent) ancestors.add(above);
  }
  return ancestors;
}
