import { ADD_CARD_LABEL } from '@velmora/core/media-editor/image-workspace/image-card-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { addCardWithTheme } from '@velmora/hooks/media-editor/image-workspace/card-theme-picks';
import { useCardIds } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useState } from 'react';
import { ThemeSelectWindow } from '../theme/theme-select-window';
import { WorkspaceCard } from './workspace-card';

/** 圖像工作台 */
export function ImageWorkspace() {
  const { stores } = useMediaEditor();
  const cardIds = useCardIds(stores.imageCards);
  const [isPickingTheme, setPickingTheme] = useState(false);

  return (
    <div data-test="image-workspace" className="mx-auto flex max-w-7xl flex-col gap-6 px-12 py-6">
      {cardIds.map((id) => (
        <WorkspaceCard key={id} cardId={id} canRemove={cardIds.length > 1} />
      ))}
      <Button
        variant="outline"
        data-test="add-card"
        className="self-center"
        onClick={() => setPickingTheme(true)}
      >
        <Icon name="plus" />
        {ADD_CARD_LABEL}
      </Button>
      {isPickingTheme && (
        <ThemeSelectWindow
          onConfirm={(themeId) => {
            addCardWithTheme(stores, themeId);
            setPickingTheme(false);
          }}
          onCancel={() => setPickingTheme(false)}
        />
      )}
    </div>
  );
}
