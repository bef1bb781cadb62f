import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import type { LayerGeometry } from './layer-geometry';

interface LayerGeometryOffer {
  /** Null if no canvas is on the screen. */
  geometry: LayerGeometry | null;
  offer(geometry: LayerGeometry | null): void;
}

const LayerGeometryContext = createContext<LayerGeometryOffer>({ geometry: null, offer() {} });

/** Lets all parts of the editor read the positions of the layers on the canvas. */
export function LayerGeometryProvider({ children }: { children: ReactNode }) {
  const [geometry, offer] = useState<LayerGeometry | null>(null);
  const value = useMemo(() => ({ geometry, offer }), [geometry]);
  return <LayerGeometryContext value={value}>{children}</LayerGeometryContext>;
}

/** Called by the canvas to provide the positions. */
export function useOfferLayerGeometry(geometry: LayerGeometry | null): void {
  const { offer } = use(LayerGeometryContext);
  useEffect(() => {
    offer(geometry);
    return () => offer(null);
  }, [offer, geometry]);
}

/** Null if no canvas is on the screen. */
export const useLayerGeometry = () => use(LayerGeometryContext).geometry;
