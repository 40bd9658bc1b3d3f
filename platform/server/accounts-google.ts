import { randomBytes } from "node:crypto";
import type { Platform } from "./platform";
import { refuse } from "./replies";

export interface GoogleAccount {
  id: string;
  email: string;
  name: string;
}

/** The people of the sign-in's chooser. Nobody else can be had from here, so no other account is in reach. */
const people: GoogleAccount[] = [
  { id: "google-1", email: "li.wei@gmail.example", name: "李薇" },
  { id: "google-2", email: "rafael.moura@gmail.example", name: "Rafael Moura" },
];

const TOKEN_LIFETIME_MS = 5 * 60_000;

/**
 * Google's side of a sign-in, for a machine without Google: it names the accounts of the device and hands out
 * an ID token for one of them, which the sign-in then gives back to be confirmed, once.
 */
export function registerGoogle({ app, clock }: Pick<Platform, "app" | "clock">) {
  const issued = new Map<string, { person: GoogleAccount; until: number }>();

  app.get("/google/accounts", (c) => c.json({ items: people }));

  app.post("/google/accounts/:id/token", (c) => {
    const person = people.find(({ id }) => id === c.req.param("id")) ?? refuse(404, "No such Google account");
    const idToken = randomBytes(32).toString("base64url");
    issued.set(idToken, { person, until: clock.now() + TOKEN_LIFETIME_MS });
    return c.json({ idToken });
  });

  return (idToken: string): GoogleAccount | undefined => {
    const found = issued.get(idToken);
    issued.delete(idToken);
    return found && found.until > clock.now() ? found.person : undefined;
  };
}
