/*
 * Reads the settings, starts the server, and offers the first accounts once it runs.
 */
import { createServer, type ServerOptions } from "../platform/server";
import { offerFirstAccounts } from "../platform/server/accounts-seed";

/** Starts the server with the settings PORT and DATA_DIR and says where it runs. */
export async function runServer(page?: ServerOptions["page"]): Promise<void> {
  // An empty PORT counts as unset; a word becomes NaN and fails the integer test below.
  const port = Number(process.env.PORT || 4180);
  if (!Number.isInteger(port) || port < 0 || port > 65_535)
    stop(`PORT must be a number up to 65535, not "${process.env.PORT}".`);
  try {
    const server = await createServer({
      port,
      dataDir: process.env.DATA_DIR || ".data/server",
      page,
      log: console.log,
    });
    console.log(`\nVeltrana runs at ${server.origin}/`);
    await offerFirstAccounts(server);
  } catch (error) {
    // Only a taken port gets a plain message; other errors go on to the caller with their details.
    if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
    stop(`Port ${port} is taken. Choose another one, for example PORT=${port + 1}.`);
  }
}

function stop(message: string): never {
  console.error(message);
  process.exit(1);
}
