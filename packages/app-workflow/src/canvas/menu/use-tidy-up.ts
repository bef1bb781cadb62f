import { inputLineCount, outputLineCount } from '@velmora/core/workflow/canvas/node-lines';
import { CARD, ONE_LINE, type LineCounts } from '@velmora/core/workflow/layout/card-sizing';
import { layoutGraph } from '@velmora/core/workflow/layout/graph-layout';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useState } from 'react';
import { pickedNames, type ShownCardsStore } from '../shown-cards';

export interface TidyUpParts {
  graph: GraphStore;
  editable: boolean;
  shown: ShownCardsStore;
  typeOf: NodeTypeLookup;
}

/** 「整理排版」 of the picked nodes, or of all when none are picked. It is one step back, and the view stays. */
export function useTidyUp(parts: TidyUpParts): () => void {
  const latest = useLatest(parts);
  const [tidy] = useState(() => () => {
    const { graph, editable, shown, typeOf } = latest.read();
    if (!editable) return;
    const { graph: held, edit } = graph.getState();
    const nodes = new Map(held.nodes.map((node) => [node.name, node]));
    const sizes = new Map(
      shown
        .getState()
        .cards.map(({ data, measured }) => [
          data.node.name,
          { width: measured?.width ?? CARD.width, height: measured?.height ?? CARD.height },
        ]),
    );
    const linesOf = (name: string) => {
      const node = nodes.get(name);
      return node ? lineCounts(node, typeOf) : ONE_LINE;
    };
    const tidied = layoutGraph(
      held,
      pickedNames(shown.getState()),
      (name) => sizes.get(name) ?? CARD,
      linesOf,
    );
    if (tidied !== held) edit(tidied);
  });
  return tidy;
}

function lineCounts(node: GraphNode, typeOf: NodeTypeLookup): LineCounts {
  const type = typeOf(node.type);
  return { inputs: inputLineCount(type, node.parameters), outputs: outputLineCount(type) };
}
