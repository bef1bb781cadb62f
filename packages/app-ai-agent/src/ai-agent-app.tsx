import {
  type AiAgentAddress,
  type AiAgentPage,
  isAiAgentTab,
  readAiAgentAddress,
} from '@velmora/core/ai-agent/ai-agent-address';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { AiAgentStart } from './ai-agent-start';

/** The app's entry. It reads the address, and sends a short one on to the address that it stands for. */
export default function AiAgentApp() {
  const { pathname, search, hash } = useLocation();
  const address = readAiAgentAddress(pathname);

  // A redirect keeps the last page on screen. Otherwise a press on the rail's entry would start the app anew.
  const [drawn, setDrawn] = useState<{ pathname: string; page: AiAgentPage } | null>(null);
  if (address.kind === 'page' && drawsAt(address) && drawn?.pathname !== pathname) {
    setDrawn({ pathname, page: address.page });
  }

  if (!drawsAt(address)) return null;
  return (
    <>
      {address.kind === 'redirect' && <Navigate replace to={{ pathname: address.to, search, hash }} />}
      {drawn && <AiAgentStart page={drawn.page} />}
    </>
  );
}

function drawsAt(address: AiAgentAddress): boolean {
  if (address.kind === 'redirect') return drawsAt(readAiAgentAddress(address.to));
  return address.kind === 'page' && isWebAiAgentPage(address.page);
}

/** The lists of agents, skills and MCP servers share the page type, but are tabs of the settings. */
function isWebAiAgentPage(page: AiAgentPage): boolean {
  return isAiAgentTab(page.tab);
}
