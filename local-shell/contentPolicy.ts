/** Where a page finds what its policy names in the application's own terms. */
interface PolicyOrigins {
  /** The loopback origin of a scheme, or undefined when it is not one of ours. */
  originOf(scheme: string): string | undefined;
  /** The origins of schemes that no policy concerns. */
  readonly exempt: readonly string[];
  readonly bridge: string;
}

/**
 * A Content-Security-Policy that says the same under loopback addresses: sources of our schemes are named by their
 * origins, the bridge may be reached, and nothing else changes.
 */
export function contentPolicyFor(policy: string, policyOrigins: PolicyOrigins): string {
  return policy
    .split(',')
    .map((one) => rewritten(one, policyOrigins))
    .join(', ');
}

function rewritten(policy: string, { originOf, exempt, bridge }: PolicyOrigins): string {
  const directives = new Map<string, string[]>();
  for (const text of policy.split(';')) {
    const [name, ...sources] = text.trim().split(/\s+/);
    if (name && !directives.has(name.toLowerCase())) directives.set(name.toLowerCase(), sources);
  }

  const fallback = directives.get('default-src');
  if (fallback && !directives.has('connect-src')) directives.set('connect-src', fallback);

  return [...directives]
    .map(([name, sources]) => {
      if (!isFetchDirective(name)) return [name, ...sources].join(' ');
      const own = sources.map((source) => originOf(/^([a-z][a-z0-9-]*):/i.exec(source)?.[1] ?? '') ?? source);
      const added = [...exempt, ...(name === 'connect-src' ? [bridge] : [])];
      const allowed = added.length > 0 ? own.filter((source) => source !== "'none'") : own;
      return [name, ...new Set([...allowed, ...added])].join(' ');
    })
    .join('; ');
}

const isFetchDirective = (name: string) =>
  name.endsWith('-src') || /^(script|style)-src-(elem|attr)$/.test(name);
