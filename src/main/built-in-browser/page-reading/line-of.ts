import type { PageDriver } from '../tab-page/page-driver';
import { INTERACTIVE_ROLES, type PageNode } from './page-node';

const STATES = ['checked', 'pressed', 'selected', 'expanded', 'disabled', 'readonly', 'required', 'focused'];
const TRUE_VALUES: unknown[] = [true, 'true', 'mixed'];

/**
 * Returns the line that describes a node to the agent, such as: textbox "Name" = "Lin" (required, focused) [e3]
 * `cut` may shorten its name and its value.
 */
export function lineOf(
  driver: Pick<PageDriver, 'refFor'>,
  node: PageNode,
  cut = (text: string) => text,
): string {
  const { role, name, value, frameNote, properties, backendNodeId, frameId } = node;
  const states = STATES.filter((state) =>
    properties.some((property) => property.name === state && TRUE_VALUES.includes(property.value.value)),
  );
  return [
    role,
    name && `"${inOneLine(cut(name))}"`,
    frameNote,
    value && `= "${inOneLine(cut(value))}"`,
    states.length > 0 && `(${states.join(', ')})`,
    INTERACTIVE_ROLES.has(role) &&
      backendNodeId !== undefined &&
      `[${driver.refFor(backendNodeId, frameId, node.read!)}]`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Keeps a page from adding false lines with references to other elements. */
const inOneLine = (text: string) => text.replace(/\r\n|[\n\v\f\r\u0085\u2028\u2029]/g, '\\n');
