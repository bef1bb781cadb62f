/*
 * Shows the searchable list of workflows and the button that creates one. The list is read by a
 * hook and turned into a read state; once loaded, it goes to WorkflowGroups, which filters the
 * rows, groups them and draws each group as a foldable section. The search text is held in
 * WorkflowSidebar, above the groups, so it survives a failed or repeated read.
 */
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import { SteadyRows } from '@velmora/app-shared/layout/steady-rows';
import { useOpenRowInView } from '@velmora/app-shared/layout/use-open-row-in-view';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { cornerRoomClass } from '@velmora/core/layout/corner-room';
import { readOf } from '@velmora/core/async/read';
import { placeGroupFoldKey } from '@velmora/core/sharing/place-groups';
import {
  emptyGroupText,
  groupWorkflows,
  matchesWorkflowSearch,
  WORKFLOW_FOLD_PREFIX,
  WORKFLOW_SEARCH_PLACEHOLDER,
  type WorkflowList,
} from '@velmora/core/workflow/list/workflow-list';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { useWorkflowList } from '@velmora/hooks/workflow/list/workflow-list';
import { useTabComesBack } from '@velmora/shell/frame/use-tab-comes-back';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { Button } from '@velmora/ui/button/button';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useMemo, useRef, useState } from 'react';
import { NEW_WORKFLOW_LABEL, useWorkflowActions } from '../actions/use-workflow-actions';
import { WorkflowRow } from './workflow-row';

/** Every workflow that the person can open, grouped by its place, such as a project. */
export function WorkflowSidebar({ openId }: { openId: string | null }) {
  // The round button calls this only if the click's detail is below 2. A double click sends 1 and
  // then 2, so it creates one workflow, while a press by keyboard sends 0 and still works.
  const { createWorkflow } = useWorkflowActions();
  const list = useWorkflowList();
  const read = readOf(list, () => '讀不到工作流列表。');
  // The app may stay open for days, in which others share, rename and delete workflows.
  useTabComesBack(() => void list.refetch(), true);
  // What the box holds at this moment, including an unfinished composition. The box and the button
  // that clears it use this text.
  const [search, setSearch] = useState('');
  // The text to filter by. It leaves out an unfinished composition, so the groups do not change
  // while an input method is still at work.
  const wanted = useComposedText(search);
  const nav = useRef<HTMLElement>(null);
  // Gives the id of the open row only if that row is in the list: with rows a and b and openId b
  // it is [b], and before b is listed it is []. A new workflow can therefore be brought into view
  // when its row arrives.
  useOpenRowInView(nav, list.data?.rows.flatMap(({ id }) => (id === openId ? id : [])) ?? []);

  return (
    <>
      <div className="flex flex-col items-start gap-1 px-2 py-2">
        <div className="relative w-full">
          <Icon
            name="search"
            className="pointer-events-none absolute top-1/2 left-2.5 -translate-y-1/2 text-muted"
          />
          <TextInput
            type="search"
            aria-label="搜尋工作流"
            placeholder={WORKFLOW_SEARCH_PLACEHOLDER}
            value={search}
            onChange={(words) => setSearch(String(words))}
            className="pl-8"
          />
        </div>
        {search !== '' && (
          <Button variant="muted-link" className="px-2 text-xs" onClick={() => setSearch('')}>
            清除篩選
          </Button>
        )}
      </div>
      <nav
        ref={nav}
        aria-label="工作流列表"
        className={`min-h-0 flex-1 overflow-y-auto px-2 ${cornerRoomClass(1)}`}
      >
        {read.state === 'loaded' && <WorkflowGroups list={read.value} search={wanted} openId={openId} />}
        <div className="px-2 empty:hidden">
          <ReadFailed read={read} />
        </div>
        {read.state === 'reading' && <SidebarSkeleton />}
      </nav>
      <div className="absolute right-5 bottom-5">
        <CreateRoundButton
          label={NEW_WORKFLOW_LABEL}
          onClick={({ detail }) => detail < 2 && void createWorkflow()}
        />
      </div>
    </>
  );
}

interface WorkflowGroupsProps {
  list: WorkflowList;
  search: string;
  openId: string | null;
}

/**
 * Filters the rows before grouping them, but passes all projects on, so a project without a match
 * can still appear with its text for an empty group.
 */
function WorkflowGroups({ list: { rows, projects }, search, openId }: WorkflowGroupsProps) {
  const { openWorkflow } = useWorkflowActions();
  const { currentUser } = useWorkspacePage().pageData;
  const groups = useMemo(
    () =>
      groupWorkflows(
        rows.filter((row) => matchesWorkflowSearch(row, search)),
        currentUser.id,
        projects,
      ),
    [rows, projects, search, currentUser.id],
  );

  // The count is that of the rows left by the search. Rows name their project only outside project
  // groups, where the title does not tell it.
  return groups.map(({ key, kind, title, rows: held }) => (
    <SidebarFoldGroup
      key={key}
      title={title}
      count={held.length}
      storageKey={placeGroupFoldKey(WORKFLOW_FOLD_PREFIX, key)}
      none={emptyGroupText(kind, search !== '')}
    >
      <SteadyRows rows={held} listKey={search}>
        {(row) => (
          <WorkflowRow
            key={row.id}
            row={row}
            isOpen={row.id === openId}
            showsProject={kind !== 'project'}
            onOpen={openWorkflow}
          />
        )}
      </SteadyRows>
    </SidebarFoldGroup>
  ));
}
