import { describeNode, isSecretField } from '../page-acting/page-elements';
import type { PageDriver } from '../tab-page/page-driver';
import { type PageNode, TYPED_ROLES, walk } from './page-node';

export const SECRET_VALUE = '••••';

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
  const labelled = nodes.filter(({ properties }) => properties.some(({ name }) => name === 'labelledby'));

  for (const field of fields.filter((_, place) => areSecret[place])) {
    const secret = field.value.trim().replace(/\s+/g, ' ');
    field.value = SECRET_VALUE;
    field.children = [];
    if (secret === '') continue;
    for (const node of [...ancestorsOf(field), ...labelled]) {
      node.name = node.name.replaceAll(secret, SECRET_VALUE);
    }
  }
}

/** A node that Chrome cannot describe counts as secret. */
async function isSecret(driver: PageDriver, { backendNodeId }: PageNode): Promise<boolean> {
  if (backendNodeId === undefined) return false;
  const element = await describeNode(driver, backendNodeId);
  return element === null || isSecretField(element);
}

function* ancestorsOf(node: PageNode) {
  for (let above = node.parent; above; above = above.parent) yield above;
}
