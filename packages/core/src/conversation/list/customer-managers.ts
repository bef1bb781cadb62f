import { withIdToggled } from '../channel-editing';
import type { Conversation, Employee } from '../conversation';

/** `all`, `unassigned`, or the id of a user. */
export type ManagerFilter = 'all' | 'unassigned' | (string & {});

export const MANAGER_FILTER_WORDS = { all: '全部', unassigned: '未指派' };

type ManagerUser = Pick<Employee, 'id' | 'name'>;

/** The ids of the people to whom a customer chat is assigned. The site may send them as numbers. */
export function conversationManagerIds(
  conversation: Partial<Pick<Conversation, 'metadata'>> | null | undefined,
): string[] {
  const managers = conversation?.metadata?.external_managers;
  return Array.isArray(managers) ? managers.map(String) : [];
}

/** Whether people can be assigned. A customer chat outside a project is private to its owner. */
export function takesManagers(conversation: Pick<Conversation, 'type' | 'project_id'>): boolean {
  return conversation.type === 'external' && Boolean(conversation.project_id);
}

export const withManagerToggled = withIdToggled;

export function managerCountWords(count: number): string {
  return count === 0 ? MANAGER_FILTER_WORDS.unassigned : `已選 ${count} 位`;
}

export function managerFilterChoices(
  users: readonly ManagerUser[],
): { value: ManagerFilter; label: string }[] {
  return [
    { value: 'all', label: MANAGER_FILTER_WORDS.all },
    { value: 'unassigned', label: MANAGER_FILTER_WORDS.unassigned },
    ...users.map(({ id, name }) => ({ value: id, label: name })),
  ];
}

export function managerFilterLabel(filter: ManagerFilter, users: readonly ManagerUser[]): string {
  return managerFilterChoices(users).find(({ value }) => value === filter)?.label ?? `使用者 #${filter}`;
}

export function matchesManagerFilter(conversation: Conversation, filter: ManagerFilter): boolean {
  if (filter === 'all' || conversation.type !== 'external') return true;
  const managers = conversationManagerIds(conversation);
  return filter === 'unassigned' ? managers.length === 0 : managers.includes(filter);
}
