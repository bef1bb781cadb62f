import { describeNode, isSecretField } from '../page-acting/page-elements';
import type { PageDriver } from '../tab-page/page-driver';
import { type PageNode, TYPED_ROLES, walk } from './page-node';

export const SECRET_VALUE = '••••';
/** Past this many, names are masked whole: a page could otherwise keep the main process searching for minutes. */
const MOST_SECRETS = 100;

/**
 * Takes the values of password and payment card fields out of a tree. Chrome repeats a value in three places:
 *
 *     cell "Card 4111…"              the name of what holds the field, or is labelled with it
 *       textbox "Card" = "4111…"     the field's own value
 *         StaticText "4111…"         the text nodes inside the field
 */
export async function maskSecretFields(driver: PageDriver, roots: PageNode[]): Promise<void> {
  const nodes = Array.from(walk(roots), ({ node }) => node);
  const fields = nodes.filter(({ role, value }) => TYPED_ROLES.has(role) || value !== '');
  const areSecret = await Promise.all(fields.map((field) => isSecret(driver, field)));
  const secretFields = fields.filter((_, place) => areSecret[place]);

  const values = new Set(secretFields.map(({ value }) => value.trim().replace(/\s+/g, ' ')).filter(Boolean));
  // Longest first: a security code may be a part of the card's number, which must still be found whole.
  const secrets = [...values].toSorted((a, b) => b.length - a.length);
  const mask = (name: string) =>
    secrets.length > MOST_SECRETS
      ? name && SECRET_VALUE
      : secrets.reduce((text, secret) => text.replaceAll(secret, SECRET_VALUE), name);
  const labelled = nodes.filter(({ properties }) => properties.some(({ name }) => name === 'labelledby'));
  for (const node of [...ancestorsOf(secretFields), ...labelled]) node.name = mask(node.name);

  for (const field of secretFields) {
    field.value = SECRET_VALUE;
    field.children = [];
  }
}

/** A node that Chrome cannot describe counts as secret. */
async function isSecret(driver: PageDriver, { backendNodeId }: PageNode): Promise<boolean> {
  if (backendNodeId === undefined) return false;
  const element = await describeNode(driver, backendNodeId);
  return element === null || isSecretField(element);
}

function ancestorsOf(nodes: PageNode[]): Set<PageNode> {
  const ancestors = new Set<PageNode>();
  for (const { parent } of nodes) {
    for (let above = parent; above && !ancestors.has(above); above = above.parent) ancestors.add(above);
  }
  return ancestors;
}
