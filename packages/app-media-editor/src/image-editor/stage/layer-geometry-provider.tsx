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

export function useLayerBarPlaces(): Pick<LayerGeometry, 'barPlaceOf' | 'subscribe'> | null {
  return use(LayerGeometryContext).geometry;
}

export function useLayerPoints(): Pick<LayerGeometry, 'middleOf' | 'toCanvas'> | null {
  return use(LayerGeometryContext).geometry;
}

export function useTextBoxes(): Pick<LayerGeometry, 'textBox'> | null {
  return use(LayerGeometryContext).geometry;
}

export function useLayerPicker(): Pick<LayerGeometry, 'layerIdAt'> | null {
  return use(LayerGeometryContext).geometry;
}
