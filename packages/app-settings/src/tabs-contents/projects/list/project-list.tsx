import { ListTable } from '@velmora/app-shared/list-table/list-table';
import { PROJECT_LIST_ADDRESS } from '@velmora/core/settings/project-list-address';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { MyInvitationsBanner } from '@velmora/shell/screens/my-invitations-banner';
import { Button } from '@velmora/ui/button/button';
import type { ReactNode } from 'react';
import { useLinkClickHandler } from 'react-router';

/** Every project that the person is in, and the ways into another one. */
export function ProjectList() {
  return (
    <>
      <MyInvitationsBanner />
      <ListTable
        address={PROJECT_LIST_ADDRESS}
        renderCell={{
          name: ({ id }, name) => (
            <ProjectLink to={projectDetailPath(String(id))}>{String(name)}</ProjectLink>
          ),
        }}
      />
    </>
  );
}

function ProjectLink({ to, children }: { to: string; children: ReactNode }) {
  const follow = useLinkClickHandler(to);
  return (
    <Button variant="link" asChild>
      <a href={to} onClick={follow}>
        {children}
      </a>
    </Button>
  );
}
