import { randomBytes } from "node:crypto";
import type { Role } from "./accounts";
import type { PlatformServer } from "./index";

interface FirstAccount {
  email: string;
  drawnPassword?: string;
}

const people = [
  ["learner", "林月"],
  ["reviewer", "Reviewer"],
] as const satisfies [Role, string][];

/**
 * Offers a learner and a reviewer for trying the app out, and tells at each start how to sign in as them. The
 * settings LEARNER_EMAIL, LEARNER_PASSWORD, REVIEWER_EMAIL and REVIEWER_PASSWORD decide; a password that is not
 * set is drawn once and kept with the data. The server listens on this machine alone.
 */
export async function offerFirstAccounts(
  { accounts, store }: Pick<PlatformServer, "accounts" | "store">,
  environment: Record<string, string | undefined> = process.env,
  say: (line: string) => void = console.log,
): Promise<void> {
  const { first } = store.section<{ first: Partial<Record<Role, FirstAccount>> }>("firstAccounts", {
    first: {},
  });
  for (const [role, displayName] of people) {
    const setting = `${role.toUpperCase()}_PASSWORD`;
    const chosen = environment[setting];
    const email = environment[`${role.toUpperCase()}_EMAIL`] || first[role]?.email || `${role}@example.com`;
    if (first[role]?.email !== email) {
      const drawnPassword = randomBytes(9).toString("base64url");
      if (!accounts.byEmail(email)) accounts.create({ email, password: drawnPassword, displayName, role });
      first[role] = { email, drawnPassword };
    }
    if (chosen && !(await accounts.passwordFits(email, chosen))) accounts.setPassword(email, chosen);
    store.save();
    const drawn = first[role]?.drawnPassword ?? "";
    // An account may have been deleted since, or its drawn password replaced: then there is nothing to tell.
    if (await accounts.passwordFits(email, chosen || drawn))
      say(
        `Sign in as a ${role}: ${email}, ${chosen ? `with the password of ${setting}` : `password ${drawn}`}`,
      );
  }
}
