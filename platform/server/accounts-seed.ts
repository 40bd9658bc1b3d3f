import { randomBytes } from "node:crypto";
import type { Role } from "./accounts";
import type { PlatformServer } from "./index";

interface FirstAccount {
  email: string;
  password: string;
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
  const drawn = () => randomBytes(9).toString("base64url");
  for (const [role, displayName] of people) {
    const setting = role.toUpperCase();
    let first = section.first[role];
    if (!first) {
      first = {
        email: environment[`${setting}_EMAIL`] || `${role}@example.com`,
        password: environment[`${setting}_PASSWORD`] || drawn(),
      };
      server.accounts.create({ ...first, displayName, role });
      section.first[role] = first;
      server.store.save();
    }
    // Once the learner has changed the password, this one is nobody's business any more.
    if (await server.accounts.passwordFits(first.email, first.password))
      console.log(`Sign in as a ${role}: ${first.email}, password ${first.password}`);
  }
}
