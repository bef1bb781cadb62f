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
  /** If the content is empty, the part takes no room but keeps its place in the order. */
  content: ReactNode;
}

/** Shows `parts` in the order into which the person has dragged them. They are passed in their default order. */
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
