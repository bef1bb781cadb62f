import { icons } from '../../look/icons';

/** The markup for the icon of a node type. The site may name an icon that this build does not have. */
export const nodeIcon = (name: string): string => icons[name] ?? icons.questionMark;
