import {
  type AiAgentAddress,
  type AiAgentPage,
  isAiAgentTab,
  readAiAgentAddress,
} from '@velmora/core/ai-agent/ai-agent-address';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { AiAgentStart } from './ai-agent-start';

/** The root component of the app. It reads the address, and redirects a short one to its full form. */
export default function AiAgentApp() {
  const { pathname, search, hash } = useLocation();
  const address = readAiAgentAddress(pathname);

  // During a redirect the last page stays on the screen. Otherwise, pressing the app in the Navigation Rail would start
  // it again.
  const [drawn, setDrawn] = useState<{ pathname: string; page: AiAgentPage } | null>(null);
  if (address.kind === 'page' && hasPageAt(address) && drawn?.pathname !== pathname) {
    setDrawn({ pathname, page: address.page });
  }

  if (!hasPageAt(address)) return null;
  return (
    <>
      {address.kind === 'redirect' && <Navigate replace to={{ pathname: address.to, search, hash }} />}
      {drawn && <AiAgentStart page={drawn.page} />}
    </>
  );
}

function hasPageAt(address: AiAgentAddress): boolean {
  if (address.kind === 'redirect') return hasPageAt(readAiAgentAddress(address.to));
  return address.kind === 'page' && isPageOfThisApp(address.page);
}

/** `AiAgentPage` is also used for the lists of agents, skills and MCP servers, which are tabs of the settings. */
function isPageOfThisApp(page: AiAgentPage): boolean {
  return isAiAgentTab(page.tab);
}
