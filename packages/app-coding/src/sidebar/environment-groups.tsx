/*
 * Renders the sidebar's places, their Environments and the conversations in each. `groups` feeds
 * two parts: the line at the top speaks for the read itself, and the sections below come from the
 * rows that `rowsOf` takes out of it. The remaining props are passed on unchanged to the rows of
 * each Environment, while the conversations come from its group.
 */
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import {
  MAKE_ON_THE_DESKTOP_WORDS,
  noEnvironmentWords,
} from '@velmora/core/ai-agent/environments/environment-choices';
import { CODING_SIDEBAR_WORDS as WORDS } from '@velmora/core/coding/coding-words';
import type { PlaceGroup } from '@velmora/core/coding/folder-groups';
import { rowsOf, type Read } from '@velmora/core/async/read';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ReadLine } from '@velmora/ui/status/read-line';
import type { ReactNode } from 'react';
import { CodingConversationRows, type CodingConversationRowsProps } from './coding-conversation-row';
import { SidebarSection } from './sidebar-section';

export interface EnvironmentGroupsProps extends Omit<CodingConversationRowsProps, 'conversations'> {
  groups: Read<readonly PlaceGroup[]>;
  onStartIn(environmentId: string): void;
  /** Empty if this client cannot create an Environment. */
  createEnvironmentButton: ReactNode;
}

/**
 * Folders are keyed by the Environment's id, both for React and for the stored fold state, so a
 * rename leaves a folder's key as it was.
 */
export function EnvironmentGroups({
  groups,
  onStartIn,
  createEnvironmentButton,
  ...rows
}: EnvironmentGroupsProps) {
  // The button doubles as the test of whether this client can create: null or another falsy node
  // selects the words about the desktop.
  const nextStep = createEnvironmentButton ? WORDS.startWithCreate : MAKE_ON_THE_DESKTOP_WORDS;
  return (
    <>
      <ReadLine
        read={groups}
        none={noEnvironmentWords(nextStep)}
        data-test="coding-no-environment"
        centered
        className="px-2 py-8"
        action={createEnvironmentButton}
      />
      {rowsOf(groups).map(({ key, title, environments }) => (
        <SidebarSection key={key} title={title} testId="coding-place">
          {environments.map(({ environment: { id, name, path }, conversations }) => (
            <SidebarFoldGroup
              key={id}
              data-test="coding-folder"
              title={name}
              tip={path}
              count={conversations.length}
              storageKey={`coding:folderFold:${id}`}
              action={
                <IconButton
                  label={WORDS.newInFolder}
                  data-tip={WORDS.newInFolder}
                  onClick={() => onStartIn(id)}
                >
                  <Icon name="plus" />
                </IconButton>
              }
            >
              <CodingConversationRows conversations={conversations} {...rows} />
            </SidebarFoldGroup>
          ))}
        </SidebarSection>
      ))}
    </>
  );
}
