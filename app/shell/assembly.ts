import type {
  ActionHandler,
  Area,
  BackLayer,
  FieldRule,
  FormHandler,
  Moment,
  Moments,
  NativeCallbacks,
  Refresh,
} from "./area";
import type { Markup } from "./html";
import { attempt } from "./problems";

/** The names of the steps of every moment, and of the layers that Back closes, in the order in which they act. */
export interface Order {
  back: readonly string[];
  moments: Partial<Record<Moment, readonly string[]>>;
}

interface Assembly {
  tabs: Map<string, () => Markup>;
  refreshes: Map<string, Refresh>;
  actions: Map<string, ActionHandler>;
  actionFamilies: Map<string, ActionHandler>;
  forms: Map<string, FormHandler>;
  change: FieldRule[];
  input: FieldRule[];
  scroll: FieldRule[];
  layers: BackLayer[];
  moments: Map<string, ((...given: never[]) => void)[]>;
  native: Partial<NativeCallbacks>;
}

/** Collects named contributions and refuses a name that comes twice or has no place in the order. */
function collect<T>(
  kind: string,
  records: [area: string, record: Record<string, T> | undefined][],
): Map<string, T> {
  const found = new Map<string, T>();
  const owners = new Map<string, string>();
  for (const [area, record] of records) {
    for (const [name, value] of Object.entries(record ?? {})) {
      const owner = owners.get(name);
      if (owner) throw new Error(`The ${kind} "${name}" comes from both "${owner}" and "${area}"`);
      owners.set(name, area);
      found.set(name, value);
    }
  }
  return found;
}

function inOrder<T>(kind: string, found: Map<string, T>, order: readonly string[]): T[] {
  for (const name of found.keys()) {
    if (!order.includes(name)) throw new Error(`The ${kind} "${name}" has no place in the order`);
  }
  return order.flatMap((name) => found.get(name) ?? []);
}

export function assemble(areas: readonly Area[], order: Order): Assembly {
  const gather = <T>(kind: string, pick: (area: Area) => Record<string, T> | undefined) =>
    collect(
      kind,
      areas.map((area) => [area.name, pick(area)]),
    );
  const momentNames = new Set([
    ...Object.keys(order.moments),
    ...areas.flatMap((area) => Object.keys(area.moments ?? {})),
  ] as Moment[]);
  return {
    tabs: gather("tab", (area) => area.tabs as Record<string, () => Markup> | undefined),
    refreshes: gather("refresh", (area) => area.refreshes as Record<string, Refresh> | undefined),
    actions: gather("action", (area) => area.actions),
    actionFamilies: gather("action family", (area) => area.actionFamilies),
    forms: gather("form", (area) => area.forms),
    change: areas.flatMap((area) => area.change ?? []),
    input: areas.flatMap((area) => area.input ?? []),
    scroll: areas.flatMap((area) => area.scroll ?? []),
    layers: inOrder(
      "Back layer",
      gather("Back layer", (area) => area.layers),
      order.back,
    ),
    moments: new Map(
      [...momentNames].map((moment) => {
        const kind = `step of "${moment}"`;
        const steps = gather(
          kind,
          (area) => area.moments?.[moment] as Record<string, (...given: never[]) => void>,
        );
        return [moment, inOrder(kind, steps, order.moments[moment] ?? [])];
      }),
    ),
    native: Object.fromEntries(gather("native callback", (area) => area.native as Record<string, unknown>)),
  };
}

let current = assemble([], { back: [], moments: {} });

/** What the areas contributed. Empty until the app starts. */
export const assembly = (): Assembly => current;

/** Whether some area serves an action. An entry to a place that doesn't exist yet is better not shown. */
export const isServed = (action: string): boolean => current.actions.has(action);

export function installAreas(areas: readonly Area[], order: Order): void {
  current = assemble(areas, order);
}

/** Lets every area act. The steps are independent: one that fails is reported and the others still run. */
export function runMoment<M extends Moment>(moment: M, ...given: Moments[M]): void {
  const steps = (current.moments.get(moment) ?? []) as unknown as ((...given: Moments[M]) => void)[];
  for (const step of steps) attempt(() => step(...given));
}
