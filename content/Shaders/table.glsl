// Where a colour stands in the table that grade.glsl makes: 32 slices of 32 x 32 side by side, finest in the dark.
const float TableSize = 32.0, TableDark = 0.004, TableSteps = 13.0; // steps of doubling above the dark

vec3 ToTable(vec3 light) { return clamp(log2(light / TableDark + 1.0) / TableSteps, 0.0, 1.0); }
vec3 FromTable(vec3 place) { return TableDark * (exp2(place * TableSteps) - 1.0); }
