import { type ReactNode, useMemo } from 'react';

import {
  sidePanelFoldKey,
  sidePanelOrderKey,
  type SidePanelPartKey,
} from '@velmora/core/ai-agent/side-panel/side-panel-parts';
import { SidePanelPartContext } from '@velmora/hooks/ai-agent/chat/side-panel/side-panel-part-context';
import { usePersistedFlag } from '@velmora/hooks/shared/use-persisted-flag';

import { SortableSidebarSections } from '../../layout/sortable-sidebar-sections';

export interface SidePanelPart {
  key: SidePanelPartKey;
  /** Content that draws nothing takes no room, and keeps its place in the order. */
  content: ReactNode;
}

/** Draws `parts`, which come in their default order, in the order into which the person has dragged them. */
export function SidePanelParts({ parts, personId }: { parts: readonly SidePanelPart[]; personId: string }) {
  return (
    <SortableSidebarSections
      storageKey={sidePanelOrderKey(personId)}
      className="flex flex-col gap-2 px-2"
      sections={parts.map(({ key, content }) => ({
        key,
        render: (grip) => (
          <PartPlace grip={grip} foldKey={sidePanelFoldKey(personId, key)}>
            {content}
          </PartPlace>
        ),
      }))}
    />
  );
}

function PartPlace({ grip, foldKey, children }: { grip: ReactNode; foldKey: string; children: ReactNode }) {
  const [folded, setFolded] = usePersistedFlag(foldKey, () => false);
  const place = useMemo(() => ({ grip, folded, setFolded }), [grip, folded, setFolded]);

  return <SidePanelPartContext value={place}>{children}</SidePanelPartContext>;
}
