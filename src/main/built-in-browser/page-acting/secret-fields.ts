import type { PageDriver } from '../tab-page/page-driver';
import type { DescribedElement } from './page-elements';

const CARD = /(^|\s)cc-/i;
const OTHER_SECRETS = /(^|\s)(current-password|new-password|one-time-code)(\s|$)/i;

/**
 * A password or payment card field, in which the agent types nothing. In `autocomplete`, other words may stand before
 * the card's, as in "billing cc-number".
 *
 * A field stays secret for as long as its document lasts, because the person may have the page show their password.
 * Some pages then put another field in its place, which has the same id or name.
 */
export function isSecretField({ documentSecrets }: PageDriver, element: DescribedElement): boolean {
  const { backendNodeId, attributes } = element;
  const [id, name] = [attributes.get('id'), attributes.get('name')];
  const marks = [backendNodeId, ...(id ? [`id ${id}`] : []), ...(name ? [`name ${name}`] : [])];
  const isPassword = attributes.get('type')?.toLowerCase() === 'password';
  if (isPassword) for (const mark of marks) documentSecrets.add(mark);
  else if (CARD.test(attributes.get('autocomplete') ?? '')) documentSecrets.add(backendNodeId);
  return marks.some((mark) => documentSecrets.has(mark));
}

/** Whether the agent may not read a field's value. Into a text box for a one-time code it may still type one. */
export const hidesItsValue = (driver: PageDriver, element: DescribedElement): boolean =>
  isSecretField(driver, element) || OTHER_SECRETS.test(element.attributes.get('autocomplete') ?? '');
