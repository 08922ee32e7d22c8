// Shows the slide that the Studio is about to open, until it has started. The page keeps this picture itself:
// src/studio/start/firstPicture.ts.
{
  const { size, html } = JSON.parse(localStorage.getItem("pvs:first-picture") ?? "{}");
  if (size === `${innerWidth} × ${innerHeight}`) document.getElementById("app").innerHTML = html;
}
