/*
 * Translates a path into the settings page that it names, a redirect to a fuller or plainer path,
 * or none. A slash at the end is handled first; the rest is split at its slashes, and the tab
 * decides which reader checks the remaining parts. The readers accept only known words, ids of the
 * right form and no surplus parts. Other functions derive the selected tab and the open list from
 * the result.
 */
import { type AiAgentPage, pageOfList, UUID_PATTERN } from '../ai-agent/ai-agent-address';
import { isRowFormTab, ROW_FORM_PANES, type RowFormTab, settingsRowPath } from './row-form-tabs';
import {
  DEFAULT_SETTINGS_TAB,
  isSettingsTab,
  PROJECT_TABS,
  projectDetailPath,
  type ProjectTab,
  settingsPath,
  type SettingsTab,
  USAGE_TABS,
  usagePath,
  type UsageTab,
} from './settings-tabs';

export type SettingsPageAddress =
  | { kind: 'tab'; tab: SettingsTab }
  | { kind: 'usage'; usageTab: UsageTab }
  | { kind: 'project'; projectId: string; projectTab: ProjectTab }
  | { kind: 'row'; tab: RowFormTab; rowId: string; pane: string }
  | { kind: 'drive-picker'; credentialId: string };

export type SettingsAddress = SettingsPageAddress | { kind: 'redirect'; to: string } | { kind: 'none' };

export const ROW_ID_PATTERN = UUID_PATTERN;
export const DRIVE_PICKER_SERVICE = 'google';
export const DRIVE_PICKER_WORD = 'drive-picker';

/** Former tabs of a project. Their addresses open its first tab. */
const REMOVED_PROJECT_TABS = ['conversation'];

/** `pathname` has no query or hash. Letter case matters. */
export function readSettingsAddress(pathname: string): SettingsAddress {
  // Only one slash is removed: '/settings//' becomes '/settings/', whose empty tab is refused.
  if (!pathname.endsWith('/')) return readPlainPath(pathname);
  const plain = pathname.slice(0, -1);
  const address = readPlainPath(plain);
  // A page is redirected to its path without the slash. An existing redirect is returned as it is,
  // which saves a second hop.
  return address.kind === 'none' || address.kind === 'redirect' ? address : redirect(plain);
}

/** The tab that the sidebar marks as selected. */
export function settingsTabOf(address: SettingsPageAddress): SettingsTab {
  // Only the kinds 'tab' and 'row' carry a `tab`; the others are looked up by kind.
  return 'tab' in address ? address.tab : TAB_OF_KIND[address.kind];
}

/** The list, row and pane of an address. Null if it does not belong to one of the three lists. */
export function listPageOf(address: SettingsAddress): AiAgentPage | null {
  if (address.kind === 'row')
    return pageOfList(ROW_FORM_PANES[address.tab].list, address.rowId, address.pane);
  if (address.kind === 'tab' && isRowFormTab(address.tab))
    return pageOfList(ROW_FORM_PANES[address.tab].list, null);
  return null;
}

export function listPageAt(pathname: string): AiAgentPage | null {
  const address = readSettingsAddress(pathname);
  // Following one redirect is enough, since each redirect made here leads to a complete path.
  return listPageOf(address.kind === 'redirect' ? readSettingsAddress(address.to) : address);
}

const NONE: SettingsAddress = { kind: 'none' };
/**
 * A new kind of page without a `tab` needs an entry here, or settingsTabOf no longer compiles.
 */
const TAB_OF_KIND = { usage: 'usage', project: 'projects', 'drive-picker': 'credentials' } as const;
/**
 * Anchored at both ends, so that an id with extra characters around it does not match.
 */
const WHOLE_ROW_ID = new RegExp(`^${ROW_ID_PATTERN}$`);

const redirect = (to: string): SettingsAddress => ({ kind: 'redirect', to });
const isRowId = (part: string | undefined): part is string => part !== undefined && WHOLE_ROW_ID.test(part);

function readPlainPath(path: string): SettingsAddress {
  // A leading slash makes the first piece empty: '/settings/usage/prices' gives '', 'settings',
  // 'usage' and then ['prices'].
  const [before, app, tab, ...parts] = path.split('/');
  if (before !== '' || app !== 'settings') return NONE;
  if (tab === undefined) return redirect(settingsPath(DEFAULT_SETTINGS_TAB));
  if (!isSettingsTab(tab)) return NONE;

  // Must come before the check for no parts, because '/settings/usage' is redirected to its first
  // tab and is not a page itself.
  if (tab === 'usage') return readUsage(parts);
  if (parts.length === 0) return { kind: 'tab', tab };
  if (isRowFormTab(tab)) return readRowForm(tab, parts);
  if (tab === 'credentials') return readDrivePicker(parts);
  return tab === 'projects' ? readProject(parts) : NONE;
}

function readUsage([word, ...more]: string[]): SettingsAddress {
  if (word === undefined) return redirect(usagePath());
  const usageTab = USAGE_TABS.find(({ value }) => value === word)?.value;
  return usageTab && more.length === 0 ? { kind: 'usage', usageTab } : NONE;
}

/**
 * An id alone is redirected to the first pane, and an id with a known pane is an open row. Panes
 * differ by tab, so the same word can be valid for an agent and refused for a skill.
 */
function readRowForm(tab: RowFormTab, [row, pane, ...more]: string[]): SettingsAddress {
  const isPane = (word: string | undefined) => ROW_FORM_PANES[tab].panes.some((each) => each === word);
  if (more.length > 0) return NONE;
  // Only an open row has panes, so a pane without a row means the list.
  if (!isRowId(row)) return pane === undefined && isPane(row) ? { kind: 'tab', tab } : NONE;
  if (pane === undefined) return redirect(settingsRowPath(tab, row));
  return isPane(pane) ? { kind: 'row', tab, rowId: row, pane } : NONE;
}

function readDrivePicker([service, credentialId, word, ...more]: string[]): SettingsAddress {
  // The word at the end is required; a credential id alone names no page.
  const isPicker = service === DRIVE_PICKER_SERVICE && word === DRIVE_PICKER_WORD && more.length === 0;
  return isPicker && isRowId(credentialId) ? { kind: 'drive-picker', credentialId } : NONE;
}

function readProject([projectId, word, ...more]: string[]): SettingsAddress {
  if (!isRowId(projectId) || more.length > 0) return NONE;
  // Checked after the id, so a former tab is redirected only within a well-formed project address.
  if (word === undefined || REMOVED_PROJECT_TABS.includes(word))
    return redirect(projectDetailPath(projectId));
  const projectTab = PROJECT_TABS.find(({ value }) => value === word)?.value;
  return projectTab ? { kind: 'project', projectId, projectTab } : NONE;
}
