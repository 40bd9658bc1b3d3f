/*
 * Takes a picture of each tab, opened through the stored tab.
 */
import { picture } from "./picture";

for (const tab of ["video", "podcast", "reading", "words", "resources", "profile"])
  picture(`tab ${tab}`, { storage: { "veltrana.tab": tab } });

picture("tab video Chinese", { language: "chinese" });
