import { nullIfRefused } from '../chrome/cdp-connection';
import { secretsOf } from '../tab-page/secret-fields';
import type { PageDriver } from '../tab-page/page-driver';
import { maskAnywhere, maskOf, SECRET_VALUE } from './mask-secrets';
import { type PageNode, TYPED_ROLES, walk } from './page-node';

/**
 * The page's author names the elements with these roles, so their names are not made from the fields inside them. In
 * such a name, a short value such as the month in which a card expires is just a number.
 */
const NAMED_BY_AUTHOR = new Set(
  'RootWebArea main form group region dialog alertdialog tabpanel article list table Iframe'.split(' '),
);

/**
 * Takes the values of secret fields out of a tree. Chrome repeats a value in three places:
 *
 *     cell "Card 4111…"              the name of what holds the field, or is labelled with it
 *       textbox "Card" = "4111…"     the field's own value
 *         StaticText "4111…"         the text nodes inside the field
 *
 * A hidden field has no value in the tree. But if it lies in the label of another element, that element's name contains
 * the value. The page itself may repeat a value anywhere.
 */
export async function maskSecretFields(driver: PageDriver, roots: PageNode[]): Promise<void> {
  const nodes = Array.from(walk(roots), ({ node }) => node);
  const notShown = new Set(nodes.filter(({ ignored }) => ignored).map(({ backendNodeId }) => backendNodeId));
  const secretFields: PageNode[] = [];
  const holders = new Set<number | undefined>();
  const values: string[] = [];
  const websiteValues: string[] = [];

  for (const frameId of new Set(nodes.map((node) => node.frameId))) {
    const here = nodes.filter((node) => node.frameId === frameId);
    const fields = here.filter(
      ({ role, value, backendNodeId }) =>
        backendNodeId !== undefined && (TYPED_ROLES.has(role) || value !== ''),
    );
    // No search from the document finds a field in a closed shadow tree.
    const hiddenLabels = [...new Set(here.flatMap(labelsOf).filter((label) => notShown.has(label)))];
    const ids = [...fields.map(({ backendNodeId }) => backendNodeId!), ...hiddenLabels];
    const secrets = await secretsOf(driver, frameId, ids).catch(nullIfRefused);
    secretFields.push(...fields.filter((_, place) => secrets?.fields[place]!.hidesValue ?? true));
    for (const [place, label] of hiddenLabels.entries())
      if (secrets?.fields[fields.length + place]!.holdsSecret ?? true) holders.add(label);
    values.push(...(secrets?.values ?? []));
    websiteValues.push(...(secrets?.websiteValues ?? []));
  }

  const mask = maskOf([...values, ...secretFields.map(({ value }) => value)]);
  const maskRepeated = maskAnywhere([...values, ...websiteValues]);
  const ancestors = ancestorsOf(secretFields);
  for (const { backendNodeId } of [...ancestors, ...secretFields]) holders.add(backendNodeId);
  const mayRepeatField = (node: PageNode) =>
    (ancestors.has(node) && !NAMED_BY_AUTHOR.has(node.role)) ||
    labelsOf(node).some((label) => holders.has(label));
  for (const node of nodes) {
    node.name = (mayRepeatField(node) ? mask : maskRepeated)(node.name);
    node.value = maskRepeated(node.value);
  }
  for (const field of secretFields) {
    field.value = SECRET_VALUE;
    field.children = [];
  }
}

/** The elements that give a node its name. */
const labelsOf = ({ properties }: PageNode) =>
  properties
    .filter(({ name }) => name === 'labelledby')
    .flatMap(({ value }) => value.relatedNodes ?? [])
    .map(({ backendDOMNodeId }) => backendDOMNodeId);

function ancestorsOf(nodes: PageNode[]): Set<PageNode> {
  const ancestors = new Set<PageNode>();
  for (const { parent } of nodes) {
    for (let above = parent; above && !ancestors.has(above); above = above.parent) ancestors.add(above);
  }
  return ancestors;
}
