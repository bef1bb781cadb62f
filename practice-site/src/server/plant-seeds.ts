/*
 * Plants the named seeds one after another, each after the seeds it needs, and records them in
 * `plantedSeeds` so that later calls pass over them.
 */
import type { Seed } from '../kit/feature';
import type { Site } from '../kit/site';

declare module '../kit/feature' {
  interface SiteRows {
    /**
     * The seeds that are already planted, so that a site with stored data plants each only once.
     */
    plantedSeeds: { id: string };
  }
}

export async function plantSeeds(
  site: Site,
  seeds: Map<string, Seed>,
  names: Iterable<string>,
): Promise<void> {
  const plant = async (name: string, neededBy: string[]) => {
    if (site.tables.plantedSeeds.get(name)) return;
    const seed = seeds.get(name);
    if (!seed) throw new Error(`No feature declares the seed "${name}".`);
    // `neededBy` holds only the chain leading here, so two seeds may share a need, but a needing b
    // needing a throws with "a, b, a".
    if (neededBy.includes(name)) throw new Error(`Seeds need each other: ${[...neededBy, name].join(', ')}.`);
    for (const needed of seed.needs ?? []) await plant(needed, [...neededBy, name]);
    await seed.plant(site);
    // Recorded only after planting, so a seed that throws is not taken for planted.
    site.tables.plantedSeeds.put({ id: name });
  };
  for (const name of names) await plant(name, []);
}
