import type { Access } from '../../../../src/app/core/session/rights.model.ts';
import { isFigure, type Member, type PivotColumn, type PivotData } from '../../../../src/app/reports/pivot.model.ts';
import type { Asker } from '../../../platform/owned.ts';

/** The fields by name. Never rename a field, because stored reports refer to it. */
export type LevelFields<T> = Record<string, [type: PivotColumn['type'], of: (record: T) => Member | undefined]>;

/** A kind of record in pivot reports. */
export interface Kind<T> {
  name: string;
  access: Access;
  fields(asker: Asker): LevelFields<T>;
}

/** A kind of record at its place in the tree of data objects. */
export interface Level<T = unknown> extends Kind<T> {
  indexname: string;
  /** The records that the user may see. */
  records(asker: Asker): T[];
}

export const top = <T>(kind: Kind<T>, records: Level<T>['records']): Level<T> => ({
  ...kind,
  indexname: kind.name.toLowerCase().replaceAll(' ', ''),
  records,
});

/**
 * A level for records that belong to those of another level, such as the charges of stays. It also has the parent's fields,
 * except numbers: these would be added up several times.
 */
export function below<P, T>(parent: Level<P>, kind: Kind<T>, childrenOf: (asker: Asker, parent: P) => readonly T[]) {
  const level: Level<{ above: P; record: T }> = {
    name: kind.name,
    access: kind.access,
    indexname: `${parent.indexname}-${top(kind, () => []).indexname}`,
    records: (asker) =>
      parent.records(asker).flatMap((above) => childrenOf(asker, above).map((record) => ({ above, record }))),
    fields(asker) {
      const fields: ReturnType<typeof level.fields> = {};
      for (const [name, [type, of]] of Object.entries(parent.fields(asker))) {
        if (!isFigure({ type })) fields[name] = [type, ({ above }) => of(above)];
      }
      for (const [name, [type, of]] of Object.entries(kind.fields(asker)))
        fields[name] = [type, ({ record }) => of(record)];
      return fields;
    },
  };
  return level;
}

export function dataOf(asker: Asker, level: Level): PivotData {
  const records = level.records(asker);
  const fields = Object.entries(level.fields(asker)).map(([uniqueName, [type, of]]) => {
    const known = new Map<Member, number>();
    const codes = records.map((record) => {
      const value = of(record) ?? null;
      const member = value === '' ? null : value;
      return known.get(member) ?? known.set(member, known.size).size - 1;
    });
    return { uniqueName, type, members: [...known.keys()], codes };
  });
  return { count: records.length, fields };
}
