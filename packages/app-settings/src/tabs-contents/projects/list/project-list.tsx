/*
 * Shows the person's projects in a table, with the banner for invitations above it and a button
 * that opens the dialog for adding a project. `isAdding` mounts and unmounts that dialog, which
 * reports its result through `onSettled`. The result then becomes either a navigation to a project
 * or a toast.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import { newProjectNext } from '@velmora/core/settings/new-project-dialog';
import { NEW_PROJECT_LABEL } from '@velmora/core/settings/new-project-words';
import { PROJECT_LIST_ADDRESS } from '@velmora/core/settings/project-list-address';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { keepWordsAhead } from '@velmora/core/web/write-ahead';
import { MyInvitationsBanner } from '@velmora/shell/screens/my-invitations-banner';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Button } from '@velmora/ui/button/button';
import { type ReactNode, useState } from 'react';
import { useLinkClickHandler, useNavigate } from 'react-router';
import { NewProjectDialog } from './new-project-dialog';

/** Every project of the person, and the buttons to create or join another one. */
export function ProjectList() {
  const navigate = useNavigate();
  const services = useWorkspaceServices();
  const [isAdding, setAdding] = useState(false);

  return (
    <>
      <div className="flex justify-end">
        <Button variant="link" onClick={() => setAdding(true)}>
          {NEW_PROJECT_LABEL}
        </Button>
      </div>
      {/* This gets the focus when an invitation is accepted and its banner disappears. */}
      <div tabIndex={-1} className="flex flex-col gap-6 rounded-sm">
        <MyInvitationsBanner />
        <ListTable
          address={PROJECT_LIST_ADDRESS}
          renderCell={{
            name: ({ id }, name) => (
              <ProjectLink to={projectDetailPath(String(id))}>{String(name)}</ProjectLink>
            ),
          }}
        />
      </div>
      {isAdding && (
        <NewProjectDialog
          onSettled={(outcome, press) => {
            // `next.path` is used only for the kind 'open'. Any other result ends as a toast,
            // which is skipped without an error when there are no workspace services.
            const next = newProjectNext(outcome);
            if (next.kind === 'open') {
              const title = `已加入「${outcome.project.name}」`;
              // The navigation is not started here but handed to `press`, together with a title
              // and a path that describe the same destination.
              const open = () => {
                keepWordsAhead();
                void navigate(next.path);
              };
              press.ifStillWaiting(open, { title, to: next.path });
            } else services?.toast.show({ title: next.title, description: next.description });
          }}
          onClose={() => setAdding(false)}
        />
      )}
    </>
  );
}

function ProjectLink({ to, children }: { to: string; children: ReactNode }) {
  // The handler turns a plain click into a navigation inside the app. The `href` stays on the
  // link, so the browser can still open it in a new tab or copy its address.
  const follow = useLinkClickHandler(to);
  return (
    <Button variant="link" className="text-left whitespace-normal" asChild>
      <a href={to} onClick={follow}>
        <span className="line-clamp-3">{children}</span>
      </a>
    </Button>
  );
}
