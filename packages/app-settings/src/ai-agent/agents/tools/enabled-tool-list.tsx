/*
 * Renders a card for each enabled tool that can be listed, with a remove button and a footer that
 * the parent supplies. `enabledToolCards` joins the agent's references with the catalogue and the
 * tools that are not granted, and the rest of the component works on those cards. A removal goes
 * back to the parent by key, and the new `tools` then bring the new cards. The lines below the
 * grid tell apart an agent without tools, a failed read, and tools that cannot be listed yet.
 */
import {
  enabledToolCards,
  type EnabledToolCard,
} from '@velmora/core/ai-agent/settings/tools/enabled-tool-cards';
import type { ToolCatalogue } from '@velmora/core/ai-agent/settings/tools/tool-catalogue';
import type { ToolReference } from '@velmora/core/ai-agent/settings/tools/tool-references';
import {
  ENABLED_TOOLS_TITLE,
  NO_TOOL_ENABLED,
  removeToolName,
  TOOLS_BEING_READ,
} from '@velmora/core/ai-agent/settings/tools/tool-words';
import { loadedRead, type Read } from '@velmora/core/async/read';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import type { ReactNode } from 'react';
import { focusNextTool } from './focus-next-tool';
import { TOOL_GRID_CLASS, ToolCard } from './tool-card';

export interface EnabledToolListProps {
  tools: readonly ToolReference[];
  catalogue: ToolCatalogue;
  /**
   * Goes into `enabledToolCards` with the catalogue, and is not shown by itself.
   */
  notGranted: readonly ToolReference[];
  /** If this could not be read, the agent's workflow tools are not listed. */
  workflowTools: Read<unknown>;
  /**
   * Hides the remove buttons but not the footers, so `renderEnabledFoot` must lock its own inputs.
   */
  readonly: boolean;
  /**
   * Gets the key and not a catalogue entry, because a card may stand for a tool that the catalogue
   * does not have.
   */
  onRemove: (key: string) => void;
  /** Returns undefined for a card without a footer. */
  renderEnabledFoot: (card: EnabledToolCard) => ReactNode;
}

export function EnabledToolList(props: EnabledToolListProps) {
  const { tools, catalogue, notGranted, workflowTools, readonly, onRemove, renderEnabledFoot } = props;
  // There may be fewer cards than tools. The lines at the end of the section depend on this
  // difference.
  const cards = enabledToolCards(tools, catalogue, notGranted);

  // Adds the card's note below the parent's footer. Without a note, the footer is returned as it
  // is, so that undefined still means no footer. With a note, the fragment counts as a footer even
  // if the parent gave none, and the warning is shown.
  function footOf(card: EnabledToolCard): ReactNode {
    const foot = renderEnabledFoot(card);
    if (!card.note) return foot;
    return (
      <>
        {foot}
        <StatusText tone="warning" size="xs" data-test="tool-not-offered-note">
          {card.note}
        </StatusText>
      </>
    );
  }

  // The empty line looks at `tools` and not at `cards`. With two tools and no cards, it must not
  // say that no tool is enabled: the last line says that the tools are being read, or `ReadFailed`
  // speaks alone if the read failed. `TooltipBox` is needed because the descriptions are tooltips
  // here.
  return (
    <section data-test="tool-picker-enabled" className="@container space-y-3">
      <FormPaneTitle>{ENABLED_TOOLS_TITLE}</FormPaneTitle>
      <TooltipBox>
        <div className={`${TOOL_GRID_CLASS} empty:hidden`}>
          {cards.map((card) => (
            <ToolCard
              key={card.key}
              label={card.label}
              description={card.description}
              descriptionInTip
              functionName={card.functionName}
              sourceTag={card.sourceTag}
              data-test-not-offered={card.kind === 'not-offered' ? card.key : undefined}
              foot={footOf(card)}
              corner={
                !readonly && (
                  <IconButton
                    tone="danger"
                    label={removeToolName(card.label)}
                    data-test="tool-remove"
                    data-test-tool={card.key}
                    onClick={({ currentTarget }) => {
                      // The focus moves first, while the pressed button still has its neighbours
                      // in the section. After the last card, it goes to the search input of the
                      // other list.
                      focusNextTool(currentTarget);
                      onRemove(card.key);
                    }}
                  >
                    <Icon name="x" />
                  </IconButton>
                )
              }
            />
          ))}
        </div>
      </TooltipBox>
      {/* This list is part of the agent, so it need not be read. */}
      <ReadLine read={loadedRead(tools)} none={NO_TOOL_ENABLED} data-test="tool-picker-enabled-empty" />
      <ReadFailed read={workflowTools} />
      {workflowTools.state !== 'failed' && tools.length > 0 && cards.length === 0 && (
        <StatusText data-test="tool-picker-enabled-unlistable">{TOOLS_BEING_READ}</StatusText>
      )}
    </section>
  );
}
