import { tr } from "./i18n";
import { abortError } from "./problems";
import { showToast } from "./toast";

type Call<F> = F extends (...given: infer Given) => infer Result
  ? (...given: Given) => Result | Promise<Awaited<Result>>
  : never;

/** A module that the first screen does without. Its functions are called like those of an imported one. */
export type LaterModule<M> = { readonly [Name in keyof M]: Call<M[Name]> } & {
  /** The module once it is there. What belongs to it can't be open before. */
  readonly loaded: M | undefined;
  load(): Promise<M>;
};

/** The loads of all such modules, for idle time. */
const loads: (() => Promise<unknown>)[] = [];

/** The learner pressed something that can't be had now. The next press tries again. */
function refuse(): never {
  showToast(
    tr(
      "这一部分没有加载成功，请检查网络后重试。",
      "This part did not load. Check your network and try again.",
      "Esta parte não carregou. Verifique a rede e tente de novo.",
    ),
  );
  throw abortError();
}

/**
 * Declares a module that loads in idle time, or with the first call of one of its functions. Calls that have to
 * wait for it run in their order; from then on each runs at once.
 */
export function later<M extends object>(importModule: () => Promise<M>): LaterModule<M> {
  let loaded: M | undefined;
  let loading: Promise<M> | undefined;
  const load = (): Promise<M> => {
    loading ??= importModule().then(
      (module) => {
        loaded = module;
        return module;
      },
      (error) => {
        loading = undefined;
        throw error;
      },
    );
    return loading;
  };
  loads.push(load);

  const call = (module: M, name: PropertyKey, given: unknown[]): unknown =>
    (module as Record<PropertyKey, (...given: unknown[]) => unknown>)[name]?.(...given);
  return new Proxy({} as LaterModule<M>, {
    get(_, name) {
      if (name === "loaded") return loaded;
      if (name === "load") return () => load().catch(refuse);
      return (...given: unknown[]) =>
        loaded ? call(loaded, name, given) : load().then((module) => call(module, name, given), refuse);
    },
  });
}

const idle = (): Promise<unknown> =>
  new Promise((resolve) => {
    if (typeof requestIdleCallback === "function") requestIdleCallback(resolve, { timeout: 2000 });
    else setTimeout(resolve, 200);
  });

/** Loads what is still missing, one module after the other, so that the learner's next press finds it there. */
export async function loadRest(): Promise<void> {
  for (const load of loads) {
    await idle();
    // What can't be had now waits for the press that needs it.
    await load().catch(() => {});
  }
}
