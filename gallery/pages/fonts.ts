/** The two shipped fonts, in the weights that the interface uses. */
export function show(host: HTMLElement): void {
  const sample = "Revenue grew 12.4% to €3,180m; EBIT margin 18.2%";
  for (const family of ["Inter Variable", "Geist Variable"]) {
    // Only the first space goes, which is enough for these names: "Inter Variable" becomes
    // "InterVariable".
    const file = family.replace(" ", "");
    const face = new FontFace(family, `url(/fonts/${file}-latin.woff2)`, { weight: "100 900" });
    // Not awaited: the lines below appear at once and change to the font when it arrives.
    face.load().then((loaded) => document.fonts.add(loaded), console.error);
    for (const weight of [400, 500, 600, 700]) {
      const line = host.appendChild(document.createElement("p"));
      line.style.font = `${weight} 16px "${family}"`;
      line.textContent = `${family} ${weight}: ${sample}`;
    }
  }
}
