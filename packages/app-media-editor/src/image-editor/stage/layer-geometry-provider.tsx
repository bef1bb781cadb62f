import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import type { LayerGeometry } from './layer-geometry';

interface LayerGeometryOffer {
  /** Null while no canvas area is drawn. */
  geometry: LayerGeometry | null;
  offer(geometry: LayerGeometry | null): void;
}

const LayerGeometryContext = createContext<LayerGeometryOffer>({ geometry: null, offer() {} });

/** Lets the whole editor read where the layers stand on the stage of its canvas area. */
export function LayerGeometryProvider({ children }: { children: ReactNode }) {
  const [geometry, offer] = useState<LayerGeometry | null>(null);
  const value = useMemo(() => ({ geometry, offer }), [geometry]);
  return <LayerGeometryContext value={value}>{children}</LayerGeometryContext>;
}

/** For the canvas area. */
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
