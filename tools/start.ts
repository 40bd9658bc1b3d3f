import { buildAll } from "../platform/build";
import { createServer } from "../platform/server";
import { offerFirstAccounts } from "../platform/server/accounts-seed";

const port = Number(process.env.PORT || 4180);
const dataDir = process.env.DATA_DIR || ".data/server";

await buildAll();
try {
  const server = await createServer({ port, dataDir, log: console.log });
  console.log(`\nVeltrana runs at ${server.origin}/`);
  await offerFirstAccounts(server);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
  console.error(`Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`);
  process.exit(1);
}
