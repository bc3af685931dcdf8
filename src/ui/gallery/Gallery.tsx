import { type ComponentType, lazy, Suspense, useSyncExternalStore } from "react";
import { cn } from "@/ui/kit/cn";
import { ToastViewport } from "@/ui/kit/overlays/ToastViewport";

/** Each file in `sections` exports one component with the file's name, which shows a group of examples. */
const sections = Object.entries(import.meta.glob<Record<string, ComponentType>>("./sections/*.tsx")).map(
  ([path, load]) => {
    const name = path.slice("./sections/".length, -".tsx".length);
    return { name, Section: lazy(async () => ({ default: (await load())[name] })) };
  },
);

function subscribeToHashChange(notify: () => void) {
  window.addEventListener("hashchange", notify);
  return () => window.removeEventListener("hashchange", notify);
}

export function Gallery() {
  const hash = useSyncExternalStore(subscribeToHashChange, () => window.location.hash.slice(1));
  const currentSection = sections.find((section) => section.name === hash) ?? sections[0];

  return (
    <div className="flex h-full flex-col">
      <nav className="flex flex-wrap gap-1 border-faint border-b bg-card px-5 py-2" aria-label="Components">
        {sections.map(({ name }) => (
          <a
            key={name}
            href={`#${name}`}
            aria-current={name === currentSection.name ? "page" : undefined}
            className={cn(
              "rounded-control px-2.5 py-1 font-medium text-control",
              name === currentSection.name ? "bg-brand-tint text-brand" : "text-muted hover:bg-header",
            )}
          >
            {name}
          </a>
        ))}
      </nav>
      <main className="min-h-0 flex-1 overflow-auto p-5" key={currentSection.name}>
        <h1 className="mb-4 font-bold text-page text-primary">{currentSection.name}</h1>
        <Suspense>
          <currentSection.Section />
        </Suspense>
      </main>
      <ToastViewport />
    </div>
  );
}
