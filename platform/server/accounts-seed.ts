import { randomBytes } from "node:crypto";
import type { Role } from "./accounts";
import type { PlatformServer } from "./index";

interface FirstAccount {
  email: string;
  /** Only one that was drawn; whoever set a password knows it. */
  drawnPassword?: string;
}

const people = [
  ["learner", "林月"],
  ["reviewer", "Reviewer"],
] as const satisfies [Role, string][];

/**
 * At the first start, makes a learner and a reviewer for trying the app out, and tells how to sign in as them.
 * The server listens on this machine alone; passwords that are not set are drawn once and kept with the data.
 */
export async function offerFirstAccounts(server: PlatformServer, environment = process.env): Promise<void> {
  const section = server.store.section<{ first: Partial<Record<Role, FirstAccount>> }>("firstAccounts", {
    first: {},
  });
  for (const [role, displayName] of people) {
    const setting = role.toUpperCase();
    const chosen = environment[`${setting}_PASSWORD`];
    let first = section.first[role];
    if (!first) {
      const drawnPassword = randomBytes(9).toString("base64url");
      const email = environment[`${setting}_EMAIL`] || `${role}@example.com`;
      server.accounts.create({ email, password: chosen || drawnPassword, displayName, role });
      first = { email, ...(!chosen && { drawnPassword }) };
      section.first[role] = first;
      server.store.save();
    }
    const { email, drawnPassword } = first;
    if (!drawnPassword)
      console.log(`Sign in as a ${role}: ${email}, with the password of ${setting}_PASSWORD`);
    // Once somebody has changed the password, the drawn one opens nothing any more.
    else if (await server.accounts.passwordFits(email, drawnPassword))
      console.log(`Sign in as a ${role}: ${email}, password ${drawnPassword}`);
  }
}
