import { icons } from '../../look/icons';

/** The markup of a node type's icon. The site names it, and may name one that this program lacks. */
export const nodeIcon = (name: string): string => icons[name] ?? icons.questionMark;
