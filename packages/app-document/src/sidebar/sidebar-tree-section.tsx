/*
 * Puts a page tree under a foldable heading with an optional "+" button. The group provides the
 * title, the root pages and the keys under which the fold states are stored, and the remaining
 * props go to the tree untouched. The section and the tree inside it use separate keys, so folding
 * one does not overwrite the state of the other.
 */
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import type { SidebarGroup } from '@velmora/core/document/tree/sidebar-groups';
import { treeFoldKey, treeSection, treeSectionFoldKey } from '@velmora/core/document/tree/sidebar-sections';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import type { ReactNode } from 'react';
import { PageTree, type PageTreeProps } from './page-tree';

/**
 * The omitted props are derived from `group` here, so a caller cannot pass values that contradict
 * the heading.
 */
export interface SidebarTreeSectionProps extends Omit<
  PageTreeProps,
  'group' | 'projectId' | 'roots' | 'storageKey'
> {
  group: SidebarGroup;
  /**
   * Used only in the key for the section's own fold state; the key of the tree is made from the
   * group's key alone.
   */
  currentUserId: string;
  /** The name of the "+" button in the heading. Null if there is none. */
  addLabel: string | null;
  /**
   * Called only if the click's `detail` is below 2. A double click reports 1 and then 2, so it
   * adds once, and a press with the keyboard reports 0 and also counts.
   */
  onAdd: () => void;
  grip: ReactNode;
}

/** A section with its tree: a project, 與我共用 or 私人. */
export function SidebarTreeSection({
  group: { key, group, projectId, title, roots },
  currentUserId,
  addLabel,
  onAdd,
  grip,
  ...treeProps
}: SidebarTreeSectionProps) {
  return (
    <SidebarFoldGroup
      data-test={`sidebar-group-${group}`}
      data-group-key={key}
      headerHook="sidebar-group-label"
      title={title}
      storageKey={treeSectionFoldKey(currentUserId, key)}
      defaultCollapsed={treeSection(group).defaultCollapsed}
      grip={grip}
      action={
        addLabel && (
          <Tooltip content={addLabel}>
            <IconButton
              label={addLabel}
              onClick={({ detail }) => detail < 2 && onAdd()}
              className="size-6 text-sm hover-tool group-hover/header:hover-tool-shown focus-visible:hover-tool-shown"
            >
              <Icon name="plus" />
            </IconButton>
          </Tooltip>
        )
      }
    >
      <PageTree
        {...treeProps}
        roots={roots}
        group={group}
        projectId={projectId}
        storageKey={treeFoldKey(key)}
      />
    </SidebarFoldGroup>
  );
}
