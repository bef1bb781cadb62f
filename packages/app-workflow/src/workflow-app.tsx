import { earlyIds } from '@velmora/core/http/early-ids';
import {
  readWorkflowAddress,
  workflowAddress,
  type WorkflowAddress,
} from '@velmora/core/workflow/workflow-address';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { WorkflowVisit } from './workflow-visit';

/** The root component of the app. It replaces an address that it does not know, or that ends with a slash. */
export default function WorkflowApp() {
  const { pathname, search, hash } = useLocation();
  const address = withSiteId(readWorkflowAddress(pathname));

  // During a redirect the screen stays mounted, because the visit would otherwise start again.
  const [drawn, setDrawn] = useState<{ id: string | null } | null>(null);
  const now = nextDrawn(drawn, address);
  if (now !== drawn) setDrawn(now);

  return (
    <>
      {address.kind === 'redirect' && <Navigate replace to={{ pathname: address.to, search, hash }} />}
      {now && <WorkflowVisit openId={now.id} />}
    </>
  );
}

/** Back may lead to the address that a workflow had before the site has created it. */
function withSiteId(address: WorkflowAddress): WorkflowAddress {
  if (address.kind !== 'workflow' || address.id === null) return address;
  const id = earlyIds.currentId(address.id);
  return id === address.id ? address : { kind: 'redirect', to: workflowAddress(id) };
}

function nextDrawn(drawn: { id: string | null } | null, address: ReturnType<typeof readWorkflowAddress>) {
  if (address.kind === 'redirect') return drawn;
  if (address.kind === 'none') return null;
  return drawn?.id === address.id ? drawn : { id: address.id };
}
